import { onBeforeUnmount, proxyRefs, ref, watch, type Ref } from 'vue'
import { remoteService } from '@/kit/device'

/** Fastest first. */
export const playerSpeeds = [2, 1.5, 1.25, 1, 0.75, 0.5] as const

interface MediaSource {
  /** "" while the next address is on its way. */
  src(): string
  /** Where it starts, in seconds. */
  start(): number
  /** Begins again at its end. */
  loops(): boolean
  /** It may not run just now, and goes on when it may. */
  isHeld(): boolean
}

interface MediaEvents {
  timeupdate(seconds: number): void
  seek(): void
  play(): void
  pause(): void
  ended(): void
  error(): void
}

/** What one `<video>` plays: the same element for every address, so that phones which allowed it sound once always do. */
export function useMedia(element: Readonly<Ref<HTMLVideoElement | null>>, source: MediaSource, tell: MediaEvents) {
  const position = ref(0)
  const duration = ref(0)
  const isPlaying = ref(false)
  /** The user has seen some of it. */
  const isBegun = ref(false)
  const isWaiting = ref(true)
  const hasPicture = ref(true)
  const speed = ref(1)
  /** The address that the element has; null before the first. */
  let loaded: string | null = null
  let isReady = false
  /** The user likes it to run. */
  let isWanted = true

  watch([element, source.src, source.isHeld], ([video, src, isHeld]) => {
    if (!video) return
    if (src !== loaded) {
      video.pause()
      isReady = false
      isWaiting.value = true
      // Phones remember that the element was there when the user tapped, and let it play sound later.
      if (!src && loaded === null) video.load()
      loaded = ''
      if (src && !isHeld) load(video, src)
    }
    if (isHeld) video.pause()
    else if (loaded && isWanted) run()
  }, { flush: 'post' })

  function load(video: HTMLVideoElement, src: string): void {
    loaded = src
    isWanted = true
    isBegun.value = false
    position.value = source.start()
    video.defaultPlaybackRate = speed.value
    // A phone's app asks another origin for it, and may take a picture of it only so.
    video.crossOrigin = remoteService && src.startsWith(remoteService) ? 'anonymous' : null
    video.src = src
  }

  function run(): void {
    if (!loaded) return
    isWanted = true
    element.value?.play().catch((error: unknown) => {
      if (!(error instanceof DOMException) || error.name !== 'NotAllowedError') return
      // The user has to tap first.
      isWanted = false
      isWaiting.value = false
    })
  }

  function seek(seconds: number): void {
    const video = element.value
    if (!video || !isReady) return
    const wasOver = video.ended
    video.currentTime = position.value = seconds
    tell.seek()
    if (wasOver) run()
  }

  const settle = () => {
    isWaiting.value = false
  }

  const listeners = {
    loadedmetadata() {
      const video = element.value
      if (!video) return
      duration.value = Number.isFinite(video.duration) ? video.duration : 0
      hasPicture.value = video.videoWidth > 0
      const start = source.start()
      if (start > 0 && start < duration.value) video.currentTime = start
      isReady = true
    },
    timeupdate() {
      const video = element.value
      if (!video || !isReady || video.seeking) return
      position.value = video.currentTime
      tell.timeupdate(video.currentTime)
    },
    play() {
      isPlaying.value = true
      tell.play()
    },
    pause() {
      const video = element.value
      if (!video?.paused) return
      isPlaying.value = false
      if (!source.isHeld()) isWanted = false
      if (!video.ended) tell.pause()
    },
    ended() {
      if (!isReady) return
      isWanted = false
      tell.ended()
      if (source.loops()) seek(0)
    },
    error() {
      if (loaded) tell.error()
    },
    waiting() {
      isWaiting.value = true
    },
    canplay: settle,
    playing() {
      isBegun.value = true
      settle()
    },
    seeked: settle,
  }

  // Browsers load on for an element that nobody sees any more.
  onBeforeUnmount(() => {
    const video = element.value
    loaded = ''
    video?.pause()
    video?.removeAttribute('src')
    video?.load()
  })

  return proxyRefs({
    position, duration, isPlaying, isBegun, isWaiting, hasPicture, speed,
    listeners,
    run,
    seek,
    pause: () => element.value?.pause(),
    setSpeed(rate: number) {
      speed.value = rate
      if (element.value) element.value.playbackRate = element.value.defaultPlaybackRate = rate
    },
  })
}
