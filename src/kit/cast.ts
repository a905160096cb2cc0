declare global {
  interface HTMLVideoElement {
    /** Where the browser knows the screens of one maker only. */
    webkitShowPlaybackTargetPicker?(): void
  }
}

/**
 * Opens the browser's own choice of screens for what an element plays; it plays on meanwhile. Browsers allow it only in answer
 * to a touch. False: this one knows no screens, or has none for this film.
 */
export async function chooseScreen(video: HTMLVideoElement): Promise<boolean> {
  if (video.webkitShowPlaybackTargetPicker) {
    video.webkitShowPlaybackTargetPicker()
    return true
  }
  try {
    if (!('remote' in video)) return false
    await video.remote.prompt()
    return true
  } catch (error) {
    // The user has closed it.
    return error instanceof DOMException && error.name === 'NotAllowedError'
  }
}
