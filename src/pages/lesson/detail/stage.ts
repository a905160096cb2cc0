import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { sectionKind } from '../video/section-kinds'
import { localFailureErrno } from '@/core/protocol/errno'
import { sectionTypes } from '@/core/protocol/lessons'
import { toast } from '@/kit/dialogs'
import type { CatalogSection, LessonRecord } from '@/network/lessons/lesson-rows'
import { navigatePage } from '@/utils/navigation'
import { useLessonPlayback } from '../video/playback'
import type { Lesson } from './lesson'

type Id = string | number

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
  const playback = useLessonPlayback({ playNextSection: () => playNext(true), onPlayOverStop: close })

  /** What plays here and may be watched, in the order of the chapters. */
  const playlist = computed(() => lesson.sections.filter(({ section }) => isVideo(section) && lesson.allows(section)).map(({ section, group }) => ({
    sectionid: String(section.id), title: section.title, group,
  })))
  const current = computed(() => lesson.sections.find(({ section }) => String(section.id) === playback.playSectionid))
  const place = computed(() => (lesson.isbuy > 0 ? (lesson.detail?.record ?? null) : null))
  const showsPlayer = computed(() => playing.value && playback.showsPlayer)
  /** Why nothing plays. */
  const tip = computed(() => {
    const { play, playError, playIsVideo, playSectiontypeText } = playback
    if (playError) return '视频加载失败，请检查网络后重试'
    if (!play || playIsVideo) return ''
    return play.ok ? `该课时为${playSectiontypeText}，暂用其他方式查看` : play.message || '无法播放'
  })

  /** Where the user is; null when he has seen nothing yet. */
  function reached(): LessonRecord | null {
    const { curTime: playtime } = playback
    if (!playing.value || !current.value || playtime === 0) return null
    const { section, group } = current.value
    return { sectionid: section.id, playtime, title: section.title, ptitle: group }
  }

  /** What he has seen may count as learned. */
  function mark(place: LessonRecord | null): void {
    if (place) lesson.showPlace(place)
  }

  function play(sectionid: Id, name = playlist.value.find((entry) => entry.sectionid === String(sectionid))?.title): void {
    const left = reached()
    if (playback.isVideoPlaying) player.value?.pauseVideo()
    title.value = name ?? ''
    playing.value = true
    onPlay(sectionid)
    void playback.loadSectionPlay(lesson.id, String(sectionid))
    mark(left)
  }

  /** Each kind of section has its place. */
  function open(section: CatalogSection): void {
    if (!lesson.allows(section)) return toast('付费章节需购买课程才可观看~')
    if (isVideo(section)) return play(section.id, section.title)
    if (section.sectiontype === sectionTypes.link) return toast('该外链课时暂不支持在应用内查看')
    const name = encodeURIComponent(section.title || '图文课时')
    void navigatePage(`/pages/lesson/player?id=${encodeURIComponent(lesson.id)}&sectionid=${encodeURIComponent(section.id)}&title=${name}`)
  }

  function close(): void {
    const left = reached()
    playback.playerEvents.pause()
    playing.value = false
    mark(left)
  }

  /** `unasked`: the last one has ended by itself. */
  function playNext(unasked = false): void {
    const order = lesson.sections.map(({ section }) => String(section.id))
    const here = order.indexOf(playback.playSectionid)
    const next = here >= 0 && playlist.value.find(({ sectionid }) => order.indexOf(sectionid) > here)
    if (unasked) toast(next ? '自动播放下一节' : '已播放完所有章节')
    else if (!next) toast('已是最后一集')
    if (next) play(next.sectionid, next.title)
    else if (unasked) mark(reached())
  }

  return proxyRefs({
    playing,
    title,
    group: computed(() => current.value?.group ?? ''),
    showsPlayer,
    /** The section on the stage, 0 when there is none. */
    sectionid: computed(() => (playing.value ? playback.playSectionid : 0)),
    isRunning: computed(() => showsPlayer.value && playback.isVideoPlaying),
    tip,
    /** Trying again may help. */
    canRetry: computed(() => playback.playError || playback.play?.errno === localFailureErrno),
    playback,
    playlist,
    play,
    close,
    playNext: () => playNext(),
    setPlayer(shown: Player | null): void {
      player.value = shown
    },
    /** Where an owner goes on. */
    place,
    /** Goes on there, or begins. False: there is nothing that he may watch. */
    begin(): boolean {
      const [first] = playlist.value
      const section = lesson.sections.find(({ section: { id } }) => String(id) === String(place.value?.sectionid))?.section
      if (section) open(section)
      else if (place.value) play(place.value.sectionid, place.value.title)
      else if (first) play(first.sectionid, first.title)
      return Boolean(place.value ?? first)
    },
    togglePlay(): void {
      if (!player.value) playback.retryPlay()
      else if (playback.isVideoPlaying) player.value.pauseVideo()
      else player.value.resumeVideo()
    },
    open,
  })
}

function isVideo({ tid, sectiontype }: CatalogSection): boolean {
  return Number(tid) === 0 && sectionKind(sectiontype)?.plays !== false
}
