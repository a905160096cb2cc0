export interface ClipError {
  errCode: number
  errMsg: string
}

/** One sound that can be played again and again. */
export interface Clip {
  src: string
  readonly paused: boolean
  play(): void
  /** Goes back to the beginning, too. */
  stop(): void
  destroy(): void
  onError(handler: (error: ClipError) => void): void
  onEnded(handler: () => void): void
}

export function createClip(): Clip {
  return new AudioClip()
}

class AudioClip implements Clip {
  private readonly audio = new Audio()
  private readonly listening = new AbortController()
  private source = ''

  get src(): string {
    return this.source
  }

  set src(source: string) {
    this.source = source
    this.audio.src = source
  }

  get paused(): boolean {
    return this.audio.paused
  }

  play(): void {
    this.audio.play().catch((error: unknown) => {
      // Nobody has touched the page yet: the sound is over before it began. All other failures arrive as events.
      if (error instanceof DOMException && error.name === 'NotAllowedError') this.audio.dispatchEvent(new Event('ended'))
    })
  }

  stop(): void {
    this.audio.pause()
    this.audio.currentTime = 0
  }

  destroy(): void {
    this.listening.abort()
    this.audio.pause()
    this.audio.removeAttribute('src')
    this.audio.load()
  }

  onError(handler: (error: ClipError) => void): void {
    const tell = () => handler({ errCode: this.audio.error?.code ?? 0, errMsg: this.audio.error?.message ?? '' })
    this.audio.addEventListener('error', tell, { signal: this.listening.signal })
  }

  onEnded(handler: () => void): void {
    this.audio.addEventListener('ended', handler, { signal: this.listening.signal })
  }
}
