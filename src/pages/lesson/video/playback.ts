import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { sectionKind } from './section-kinds'
import { Newest } from '@/core/late'
import { localFailureErrno } from '@/core/protocol/errno'
import { sectionTypes } from '@/core/protocol/lessons'
import type { SettingName } from '@/core/protocol/settings'
import { network } from '@/kit/device'
import { toast } from '@/kit/dialogs'
import { onPage } from '@/kit/pages'
import { connectionUiState } from '@/network/connection/connection-state'
import type { SectionPlay } from '@/network/lessons/lesson-api'
import { lessonApi } from '@/page-services'
import type { PlayableFile } from '@/services/downloads/lesson-downloads'
import { hasStoredLogin } from '@/utils/session'
import { currentUid } from '@/utils/stored'
import { accountService, ensureSocketConnected, lessonDownloads } from '@/wiring'
import { markPositionSent, readPlayPosition, savePlayPosition } from './play-positions'
import { addPendingStudySeconds, takePendingStudySeconds } from './study-seconds'

const saveEvery = 15
const reportEvery = 30
/** Whoever gets further at once has not watched what lies between. */
const longestStep = 3

/** Neither a network that costs nothing, nor one that nobody knows. */
const freeNetworks = ['wifi', 'none', 'unknown']

const unanswered: SectionPlay = {
  ok: false, errno: localFailureErrno, message: '加载失败，请重试', id: '', videourl: '', playtime: 0, videotime: '', sectiontype: 0, content: '',
}

interface AtTheEnd {
  /** The user likes the next section to follow. */
  playNextSection?(): void
  /** He likes it to stop. */
  onPlayOverStop?(): void
}

/**
 * Loads sections of lessons to be played, goes on where the user left them, and tells the service how far he is and how
 * long he watches. The page shows a player while `showsPlayer`, the first time within the tap: phones play sound then.
 *
 *     <lesson-video-player v-if="playback.showsPlayer" :src="playback.playSrc" :initial-time="playback.playInitialTime"
 *       :loop-mode="playback.playOverMode === 1" v-on="playback.playerEvents" />
 */
export function useLessonPlayback({ playNextSection, onPlayOverStop }: AtTheEnd = {}) {
  /** The answer for the section; a video's stays until the next one's has come. */
  const play = shallowRef<SectionPlay | null>(null)
  const playLessonid = ref('')
  const playSectionid = ref('')
  const playInitialTime = ref(0)
  const playLoading = ref(false)
  const playError = ref(false)
  /** It comes from the device. */
  const playsFile = ref(false)
  /** Where another screen finds it, too; "" without an answer of the service. */
  let sentUrl = ''
  const isVideoPlaying = ref(false)
  /** It has ended, and nothing has begun since. */
  const isOver = ref(false)
  const curTime = ref(0)
  /** 0 the next section follows, 1 the same once more, 2 nothing. */
  const playOverMode = ref(0)

  const playIsRich = computed(() => play.value?.ok === true && play.value.sectiontype === sectionTypes.text && play.value.content !== '')
  const playIsVideo = computed(() => play.value?.ok === true && sectionKind(play.value.sectiontype)?.plays === true)
  const playSectiontypeText = computed(() => {
    const kind = sectionKind(play.value?.sectiontype)
    return kind ? `${kind.name}章节` : '其他类型'
  })
  const playSrc = computed(() => (playLoading.value ? '' : (play.value?.videourl ?? '')))
  const showsPlayer = computed(() => !playError.value && (play.value === null || playIsVideo.value))

  const loads = new Newest()
  let settings: Promise<Partial<Record<SettingName, number>>> | null = null
  let toldOfTraffic = false
  let savedAt = 0
  let lastTick = 0
  let watched = 0
  let reported = 0

  /** Sections whose file broke off: the service has the whole film. */
  const broken = new Set<string>()

  /** What is on the device plays from there; with `cachedFirst` nobody asks the service before. */
  async function loadSectionPlay(lessonid: string, sectionid: string, { cachedFirst = false } = {}): Promise<boolean> {
    flushPlayback()
    const isNewest = loads.begin()
    playLessonid.value = lessonid
    playSectionid.value = sectionid
    savedAt = lastTick = watched = reported = curTime.value = 0
    playError.value = isOver.value = false
    if (!playIsVideo.value) play.value = null
    playLoading.value = true
    void followPlayOver()
    const ask = () => lessonApi.fetchSectionPlay(lessonid, sectionid).catch(() => null)
    const asked = cachedFirst ? null : ask()
    const file = broken.has(sectionid) ? null : await lessonDownloads.findPlayable(lessonid, sectionid)
    const cached = file && playOf(file)
    const answered = await (asked ?? (cached ? null : ask()))
    if (!isNewest()) return false
    const sent = answered ?? cached ?? unanswered
    sentUrl = answered?.videourl ?? ''
    playsFile.value = sent.ok && cached !== null
    const answer = sent.ok && cached ? { ...sent, videourl: cached.videourl } : sent
    play.value = answer
    playError.value = playIsVideo.value && answer.videourl === ''
    playLoading.value = false
    if (answer.ok) begin(answer)
    return answer.ok
  }

  function begin({ playtime, videotime, sectiontype }: SectionPlay): void {
    const here = readPlayPosition(playLessonid.value, playSectionid.value)
    const isFurther = here > playtime + 1
    if (isFurther) void tellPosition(here)
    if (hasStoredLogin() && !connectionUiState.offline) void tellWatched(takePendingStudySeconds())
    savedAt = playInitialTime.value = startOf(isFurther ? here : playtime, secondsOf(videotime))
    if (playInitialTime.value > 0) toast('已为您定位到上次播放位置')
    else if (playsFile.value) toast('已为您播放下载文件，请放心观看')
    if (sectiontype === sectionTypes.video && !playsFile.value) void tellOfTraffic()
  }

  async function readSettings() {
    if (!hasStoredLogin()) return {}
    settings ??= ensureSocketConnected().then(() => accountService.getSelfSetting())
    return settings.catch((): Partial<Record<SettingName, number>> => {
      settings = null
      return {}
    })
  }

  async function followPlayOver(): Promise<void> {
    playOverMode.value = (await readSettings()).play_over ?? 0
  }

  async function tellOfTraffic(): Promise<void> {
    if (toldOfTraffic || freeNetworks.includes(network().type) || !(await readSettings()).wifi_play) return
    toldOfTraffic = true
    toast('移动网络播放，请注意流量')
  }

  function savePosition(seconds: number): void {
    savedAt = seconds
    savePlayPosition(playLessonid.value, playSectionid.value, seconds)
    void tellPosition(seconds)
  }

  async function tellPosition(seconds: number): Promise<void> {
    const [lessonid, sectionid] = [playLessonid.value, playSectionid.value]
    if (connectionUiState.offline || !hasStoredLogin()) return
    if (await lessonApi.saveLessonProgress(lessonid, sectionid, seconds)) markPositionSent(lessonid, sectionid, seconds)
  }

  function reportWatched(): void {
    const seconds = Math.trunc(watched - reported)
    reported += seconds
    if (seconds === 0 || !hasStoredLogin()) return
    if (connectionUiState.offline) addPendingStudySeconds(seconds)
    // Together with what was watched without a network: the service counts no more than the time since the last report.
    else void tellWatched(seconds + takePendingStudySeconds())
  }

  /** What gets lost on its way goes with the next report; should the service know of it already, it counts no more than the time that has passed. */
  async function tellWatched(seconds: number): Promise<void> {
    const uid = currentUid()
    if (!(await lessonApi.reportRealPlayTime(seconds)) && uid === currentUid()) addPendingStudySeconds(seconds)
  }

  function flushPlayback(): void {
    if (curTime.value > 0 && Math.abs(curTime.value - savedAt) >= 1) savePosition(curTime.value)
    reportWatched()
  }

  function onVideoTimeUpdate(seconds: number): void {
    if (playLoading.value) return
    const step = seconds - lastTick
    if (lastTick > 0 && step > 0 && step < longestStep) watched += step
    lastTick = curTime.value = seconds
    if (Math.abs(seconds - savedAt) >= saveEvery) savePosition(seconds)
    if (watched - reported >= reportEvery) reportWatched()
  }

  /** One that doesn't even begin is damaged; later on phones also stop films that are whole. */
  function distrustFile(): void {
    broken.add(playSectionid.value)
    if (curTime.value === 0) lessonDownloads.markDamaged(playLessonid.value, playSectionid.value)
  }

  /** Lets the user choose another screen. None of them finds a file of this device: the film of the service takes its place. */
  function cast(player: { openCastPanel(): Promise<void> } | null): void {
    if (!player || !play.value) return toast('请先加载课时')
    if (!/^https?:/i.test(sentUrl)) return toast('离线缓存的课时需联网后才能投屏')
    if (playsFile.value) {
      playsFile.value = false
      playInitialTime.value = curTime.value
      play.value = { ...play.value, videourl: sentUrl }
    }
    void player.openCastPanel()
  }

  function onVideoEnded(): void {
    isVideoPlaying.value = false
    if (playLoading.value) return
    if (curTime.value > 0) savePosition(curTime.value)
    flushPlayback()
    isOver.value = playOverMode.value !== 1
    if (playOverMode.value === 2) onPlayOverStop?.()
    else if (playOverMode.value !== 1) playNextSection?.()
  }

  const playerEvents = {
    timeupdate: onVideoTimeUpdate,
    /** Watching begins anew from there. */
    seek() {
      lastTick = 0
    },
    play() {
      isVideoPlaying.value = true
      isOver.value = false
    },
    pause() {
      isVideoPlaying.value = false
      if (!playLoading.value) flushPlayback()
    },
    ended: onVideoEnded,
    error() {
      if (playsFile.value) distrustFile()
      playError.value = true
      isVideoPlaying.value = false
    },
  }

  onPage({
    onShow() {
      // He may come from where they are changed.
      settings = null
      if (play.value) void followPlayOver()
    },
    onHide: flushPlayback,
    onUnload() {
      flushPlayback()
      loads.cancel()
    },
  })

  return proxyRefs({
    play, playLessonid, playSectionid, playInitialTime, playLoading, playError, isVideoPlaying, isOver, curTime, playOverMode,
    playIsRich, playIsVideo, playSectiontypeText, playSrc, showsPlayer,
    playerEvents,
    loadSectionPlay,
    flushPlayback,
    cast,
    retryPlay() {
      if (playLessonid.value && playSectionid.value) void loadSectionPlay(playLessonid.value, playSectionid.value)
    },
  })
}

/** What the service would say, had it been asked. */
function playOf({ pid, sid, url, videotime, sectiontype }: PlayableFile): SectionPlay {
  const playtime = readPlayPosition(pid, sid, { alsoSent: true })
  return { ok: true, errno: 0, message: '', id: sid, videourl: url, playtime, videotime, sectiontype, content: '' }
}

/** Whoever has seen all but the last second begins anew. */
function startOf(position: number, duration: number): number {
  return position > 0 && (duration <= 0 || position < duration - 1) ? position : 0
}

/** Of "mm:ss", "h:mm:ss" or plain seconds. */
function secondsOf(videotime: string): number {
  return videotime.split(':').reduce((total, part) => total * 60 + (Number(part) || 0), 0)
}
