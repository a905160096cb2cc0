/*
 * Checks the stage together with the real lesson and its order of sections, while the playback,
 * the dialogs, the navigation and the service's answers are replaced. The tests get a lesson and
 * its stage from `open`, drive the stage, and read which sections were played or where the user is
 * led next. They share one playback object, so its state has to be set back between them.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { reactive } from 'vue'
import { toast } from '@/kit/dialogs'
import { createLessonApi } from '@/network/lessons/lesson-api'
import { navigatePage } from '@/utils/navigation'
import { useLesson } from '../course/lesson'
import { useStage } from './stage'

const { raw, init } = vi.hoisted(() => ({
  raw: { playSectionid: '', isVideoPlaying: false, isOver: false, curTime: 0, playInitialTime: 0, loadSectionPlay: vi.fn(), playerEvents: { pause: vi.fn() } },
  init: { isbuy: 0, lesson: { price: 39 }, record: { sectionid: 0, title: '' } },
}))
/**
 * Reactive, so that the stage's computed values follow what a test writes straight into it.
 */
const playback = reactive(raw)
/**
 * The hooks of the latest stage; a test calls them to act as a film that ends.
 */
let atTheEnd: { playNextSection?(): void } = {}
vi.mock('../video/playback', () => ({
  useLessonPlayback(hooks: typeof atTheEnd) {
    atTheEnd = hooks
    return playback
  },
}))
vi.mock('@/kit/dialogs', () => ({ toast: vi.fn() }))
vi.mock('@/kit/pages', () => ({ onPage: vi.fn() }))
vi.mock('@/utils/navigation', () => ({ navigatePage: vi.fn() }))
vi.mock('@/page-services', () => ({
  // A getter puts off createLessonApi until the api is used, when the imports and the rows below
  // are ready.
  get lessonApi() {
    return createLessonApi({ callApi: async (_, op) => ({ errno: 0, message: '', data: op === 'init' ? init : [{ id: 1, title: '第一章', section: sections.map((row) => ({ ...row, user_learn_ratio: learned.includes(row.id) ? 100 : 0 })) }] }) })
  },
}))

const free = { is_free: 1, sectiontype: 1 }
/** A video, a position to practise, a text, a link, a video that costs, and another one to try. */
const sections = [
  { ...free, id: 1 }, { ...free, id: 2, tid: 9 }, { ...free, id: 3, sectiontype: 2 }, { ...free, id: 4, sectiontype: 4 }, { id: 5, sectiontype: 1 }, { ...free, id: 6 },
]
/**
 * Read at each request for the catalog, so a test sets it before `open`.
 */
let learned: number[] = []
const played = () => playback.loadSectionPlay.mock.calls.map(([, id]) => id)

async function open(change: Partial<typeof init> = {}) {
  // `init` is changed in place, so the defaults go in first and nothing stays from the test
  // before.
  Object.assign(init, { isbuy: 0, record: { sectionid: 0, title: '' } }, change)
  const lesson = useLesson('7')
  await lesson.load()
  return { lesson, stage: useStage(lesson, vi.fn()) }
}

beforeEach(() => {
  vi.clearAllMocks()
  Object.assign(playback, { curTime: 0, playSectionid: '', isOver: false })
  learned = []
  playback.loadSectionPlay.mockImplementation((_, id: string) => void (playback.playSectionid = id))
})

it('goes from one video that may be watched to the next', async () => {
  const visitor = await open()
  expect(visitor.stage.begin()).toBe(true)
  // From 1 the first step skips the paid 5 and reaches 6; the second finds nothing more and says
  // so.
  for (let time = 0; time < 2; time++) visitor.stage.playNext()
  expect([played(), vi.mocked(toast).mock.calls]).toEqual([['1', '6'], [['已是最后一集']]])

  playback.loadSectionPlay.mockClear()
  const owner = await open({ isbuy: 1 })
  owner.stage.begin()
  owner.stage.playNext()
  expect(played()).toEqual(['1', '5'])
})

it('opens each kind of section in its place, and goes on where an owner has left', async () => {
  const { lesson, stage } = await open({ isbuy: 1, record: { sectionid: 3, title: '读一读' } })
  stage.begin()
  expect(navigatePage).toHaveBeenCalledExactlyOnceWith(`/pages/lesson/player?id=7&sectionid=3&title=${encodeURIComponent('图文课时')}`)

  const last = lesson.sections[5]?.section
  if (last) stage.open(last)
  playback.curTime = 12
  stage.close()
  expect([stage.playing, stage.place]).toEqual([false, { sectionid: 6, playtime: 12, title: '', ptitle: '第一章' }])
  stage.begin()
  expect(played()).toEqual(['6', '6'])

  // Leaving 6 for 5 records the place in 6, since it is read before the new film loads.
  playback.curTime = 30
  stage.play(5)
  expect([played().at(-1), stage.place?.sectionid]).toEqual(['5', 6])
})

// Only 1, 3, 5 and 6 count here, as the practice and the link aren't taught. With 3, 5 and 6
// learned and 6 the last, the search wraps round to 1.
it.each([
  ['with what he has begun', [1], 3, 3],
  ['with the next that he has not learned', [1, 3], 3, 5],
  ['with what he has passed over', [3, 5, 6], 6, 1],
  ['from the start when he has learned all', [1, 3, 5, 6], 5, 1],
])('leads an owner on %s', async (_, known, last, next) => {
  learned = known
  const { stage } = await open({ isbuy: 1, record: { sectionid: last, title: '' } })
  expect(stage.place?.sectionid).toBe(next)
})

it('leads on from a film that has just ended before the service says that it is learned', async () => {
  learned = [1, 3, 5]
  const { stage } = await open({ isbuy: 1 })
  stage.play(6)
  // `learned` still lacks 6; close() itself marks it as seen to the end, after which all are
  // learned and the lesson starts anew.
  Object.assign(playback, { curTime: 40, isOver: true })
  stage.close()
  expect(stage.place?.sectionid).toBe(1)
})

it('offers the practice of a film while the next one begins', async () => {
  const { stage } = await open()
  stage.begin()
  expect(stage.practice).toBeNull()
  atTheEnd.playNextSection?.()
  expect([played().at(-1), stage.practice?.id]).toEqual(['6', 2])
  // The offer holds while curTime is less than 10 past the film's start, here 0, so 10 itself ends
  // it.
  playback.curTime = 10
  expect(stage.practice).toBeNull()
})

it('takes a second tap for the first one when it comes at once, and a later one for a pause', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const { stage } = await open({ isbuy: 1 })
  const pauseVideo = vi.fn()
  stage.setPlayer({ pauseVideo, resumeVideo: vi.fn() })
  stage.play(1)
  playback.isVideoPlaying = true
  onTestFinished(() => void (playback.isVideoPlaying = false))
  stage.togglePlay()
  expect([stage.isSameTap(), pauseVideo.mock.calls.length]).toEqual([true, 0])
  // Exactly 350 ms later is no longer the same tap.
  vi.advanceTimersByTime(350)
  expect(stage.isSameTap()).toBe(false)
  stage.togglePlay()
  expect(pauseVideo).toHaveBeenCalledOnce()
})
