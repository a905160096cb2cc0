import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { systemClock } from '@/core/clock'
import { localFailureErrno } from '@/core/protocol/errno'
import { sectionTypes } from '@/core/protocol/lessons'
import { toast } from '@/kit/dialogs'
import type { CatalogSection } from '@/network/lessons/lesson-rows'
import { navigatePage } from '@/utils/navigation'
import type { Lesson } from '../course/lesson'
import { isFilm, nextAfter, placeIn, practiceOf, sectionsAfter } from '../course/sequence'
import { useLessonPlayback } from '../video/playback'

type Id = string | number

/** So long into a film what the last one leads to is still offered. */
const remindedFor = 10
/** A second tap so soon means the first. */
const sameTapMs = 350
const buyFirst = '付费章节需购买课程才可观看~'

interface Player {
  pauseVideo(): void
  resumeVideo(): void
}

export type Stage = ReturnType<typeof useStage>

/** Where the sections of a lesson play, in place of its cover. `onPlay` hears of each that begins. */
export function useStage(lesson: Lesson, onPlay: (sectionid: Id) => void) {
  /** The cover is away. */
  const playing = ref(false)
  const title = ref('')
  const player = shallowRef<Player | null>(null)
  const playback = useLessonPlayback({ playNextSection: () => playNext(true), onPlayOverStop: stop })
  /** The film after which this one has begun by itself. */
  const before = ref('')
  let tappedAt = 0

  /** Also where it lands on something else, since the list has moved on. */
  const isSameTap = () => systemClock.now() < tappedAt + sameTapMs

  /** What plays here and may be watched, in the order of the chapters. */
  const playlist = computed(() => lesson.sections.filter(({ section }) => isFilm(section) && lesson.allows(section)).map(({ section, group }) => ({
    sectionid: String(section.id), title: section.title, group,
  })))
  const current = computed(() => lesson.sections.find(({ section }) => String(section.id) === playback.playSectionid))
  const place = computed(() => placeIn(lesson))
  const showsPlayer = computed(() => playing.value && playback.showsPlayer)
  /** Why nothing plays. */
  const tip = computed(() => {
    const { play, playError, playIsVideo, playSectiontypeText } = playback
    if (playError) return '视频加载失败，请检查网络后重试'
    if (!play || playIsVideo) return ''
    return play.ok ? `该课时为${playSectiontypeText}，暂用其他方式查看` : play.message || '无法播放'
  })

  /** The last film of the stage has ended, and nothing follows by itself. */
  const isOver = computed(() => playing.value && playback.isOver)
  /** The position to practise of the film before, offered while the next one begins. */
  const practice = computed(() => (playback.curTime < playback.playInitialTime + remindedFor ? practiceOf(lesson, before.value) : null))

  /** Where the user is; null when he has seen nothing yet. */
  function reached() {
    const { curTime: playtime, isOver: isWhole } = playback
    if (!playing.value || !current.value || playtime === 0) return null
    const { section, group } = current.value
    return { place: { sectionid: section.id, playtime, title: section.title, ptitle: group }, isWhole }
  }

  /** What he has seen may count as learned. */
  function mark(left: ReturnType<typeof reached>): void {
    if (left) lesson.showPlace(left.place, left.isWhole)
  }

  function play(sectionid: Id, name = playlist.value.find((entry) => entry.sectionid === String(sectionid))?.title): void {
    const left = reached()
    if (playback.isVideoPlaying) player.value?.pauseVideo()
    title.value = name ?? ''
    before.value = ''
    tappedAt = systemClock.now()
    playing.value = true
    onPlay(sectionid)
    void playback.loadSectionPlay(lesson.id, String(sectionid))
    mark(left)
  }

  /** Each kind of section has its place. */
  function open(section: CatalogSection): void {
    if (!lesson.allows(section)) return toast(buyFirst)
    if (isFilm(section)) return play(section.id, section.title)
    if (section.sectiontype === sectionTypes.link) return toast('该外链课时暂不支持在应用内查看')
    const name = encodeURIComponent(section.title || '图文课时')
    void navigatePage(`/pages/lesson/player?id=${encodeURIComponent(lesson.id)}&sectionid=${encodeURIComponent(section.id)}&title=${name}`)
  }

  function close(): void {
    const left = reached()
    playback.playerEvents.pause()
    playing.value = false
    before.value = ''
    mark(left)
  }

  /** The user likes it to stop after each film. */
  function stop(): void {
    const next = nextAfter(lesson, playback.playSectionid)
    if (!next || lesson.allows(next)) close()
  }

  /** `unasked`: the last one has ended by itself. */
  function playNext(unasked = false): void {
    const left = playback.playSectionid
    const next = sectionsAfter(lesson, left).find((section) => isFilm(section) && lesson.allows(section))
    if (!next && !unasked) {
      const locked = nextAfter(lesson, left)
      return toast(locked && !lesson.allows(locked) ? buyFirst : '已是最后一集')
    }
    if (next) play(next.id, next.title)
    else mark(reached())
    if (!unasked) return
    if (next) {
      before.value = left
      toast('自动播放下一节')
    } else if (!nextAfter(lesson, left)) toast('已播放完所有章节')
  }

  return proxyRefs({
    playing,
    title,
    group: computed(() => current.value?.group ?? ''),
    showsPlayer,
    /** What plays or waits on the stage, 0 when nothing does. */
    sectionid: computed(() => (playing.value && !playback.isOver ? playback.playSectionid : 0)),
    isRunning: computed(() => showsPlayer.value && playback.isVideoPlaying),
    tip,
    /** Trying again may help. */
    canRetry: computed(() => playback.playError || playback.play?.errno === localFailureErrno),
    playback,
    playlist,
    isSameTap,
    play,
    close,
    playNext: () => playNext(),
    setPlayer(shown: Player | null): void {
      player.value = shown
    },
    isOver,
    practice,
    /** Where an owner goes on. */
    place,
    /** Goes on there, or begins. False: there is nothing that he may watch. */
    begin(): boolean {
      const rows = lesson.sections.map(({ section }) => section)
      const first = () => {
        const allowed = rows.filter((section) => !Number(section.tid) && lesson.allows(section))
        return allowed.find(isFilm) ?? allowed[0]
      }
      const left = place.value
      const section = left ? rows.find(({ id }) => String(id) === String(left.sectionid)) : first()
      if (section) open(section)
      else if (left) play(left.sectionid, left.title)
      return Boolean(left ?? section)
    },
    togglePlay(): void {
      if (isSameTap()) return
      tappedAt = systemClock.now()
      if (!player.value) playback.retryPlay()
      else if (playback.isVideoPlaying) player.value.pauseVideo()
      else player.value.resumeVideo()
    },
    open,
  })
}
