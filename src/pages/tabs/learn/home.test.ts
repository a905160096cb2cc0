/*
 * Tests the learn tab's state against a faked service: what is kept per user, the gift, the bar
 * back to a lesson, the tabs' lists and the unfolding of a day. Each test gets a user of its own
 * and fresh default answers, then changes single answers to play a later visit. Ids in the fake
 * lists tell which page and tab they came from, so the expectations can show what was asked for.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { interestChangeEvent } from '@/components/lesson/interest-change'
import { emit } from '@/kit/events'
import { writeItem } from '@/kit/storage'
import { anchorTabs, dayTitle } from './anchors'
import { useLearnHome } from './home'

const service = vi.hoisted(() => ({ fetchLearnHome: vi.fn(), fetchTagLessons: vi.fn(), fetchMoreDayLessons: vi.fn() }))
vi.mock('@/page-services', () => ({ learnApi: service }))

const rows = (...ids: number[]) => ids.map((id) => ({ id, bookname: `课${id}` }))
/**
 * The first day has four lessons and the second three, which is what makes the first one alone
 * unfoldable. There are no teachers, so the page has no section for them.
 */
const sent = {
  recommendList: [{ title: '人气课程', list: rows(1) }],
  lessonList: [{ rec_name: '每日精选', recid: 5, lesson: rows(1, 2, 3, 4) }, { rec_name: '每日', recid: 6, lesson: rows(1, 2, 3) }],
  regGive: { img: '/gift.png', windowtype: 0, link: 'do=getcoupon&op=regGive' },
}
/**
 * Counts up for every test, so that a copy stored under an earlier user isn't found.
 */
let uid = 100

function open() {
  // `useLearnHome` registers a clean-up and so needs a scope. `run` gives undefined just for a
  // scope that has been stopped, hence the `!`.
  return effectScope().run(useLearnHome)!
}

const ids = (list: readonly { id: number | string }[]) => list.map(({ id }) => id)

beforeEach(() => {
  // The user has to be known before `open`, because the stored copy is read as soon as the feature
  // is created.
  writeItem('userinfo', { uid: ++uid })
  service.fetchLearnHome.mockReset().mockResolvedValue(sent)
  // The id is ten times the page plus the place of the type: page 2 of 'new' gives 20, page 1 of
  // 'user' gives 13.
  service.fetchTagLessons.mockReset().mockImplementation(async (type: string, page = 1) => (
    { list: rows(page * 10 + ['new', 'hot', 'free', 'user'].indexOf(type)), page: page + 1 }
  ))
  service.fetchMoreDayLessons.mockReset().mockResolvedValue([])
})

it('shows at once what its user saw last, without the gift, and nothing of it to another one', async () => {
  const first = open()
  expect([first.booting, ids(first.currentCatList)]).toEqual([true, []])
  await first.init()
  expect([first.booting, first.showReg, ids(first.currentCatList)]).toEqual([false, true, [10]])

  // A second instance for the same user starts from the stored copy. The gift stays hidden until
  // the service has answered.
  const again = open()
  expect([again.booting, again.showReg, ids(again.currentCatList)]).toEqual([false, false, [10]])
  expect(again.home.recommendList).toMatchObject([{ title: '人气课程', list: [{ id: 1 }] }])

  // The same instance now meets another user. `init` clears the old content before it asks, so the
  // failing answers leave empty lists and not those of the user before.
  writeItem('userinfo', { uid: ++uid })
  service.fetchLearnHome.mockResolvedValue(null)
  service.fetchTagLessons.mockRejectedValue(new Error('offline'))
  await again.init()
  expect([again.home.recommendList, again.currentCatList, again.booting, again.listError]).toEqual([[], [], false, expect.any(String)])
})

it('offers the gift until it is taken or closed, though the service speaks of it once', async () => {
  const learn = open()
  await learn.init()
  // The second answer has no gift; the one from before is carried over because `showReg` is still
  // true.
  service.fetchLearnHome.mockResolvedValue({ ...sent, regGive: undefined })
  await learn.init()
  expect([learn.showReg, learn.home.regGive?.img]).toEqual([true, '/gift.png'])
  // Once it is closed, the next `init` carries nothing over, and the gift becomes null.
  learn.showReg = false
  await learn.init()
  expect(learn.home.regGive).toBeNull()
})

it('leaves the way back to a lesson closed until there is another one', async () => {
  const learn = open()
  // Without a record its name is empty, and so is the closed one: equal names mean that the bar is
  // hidden.
  expect(learn.isRecordShown).toBe(false)
  const seen = []
  // The bar is closed after each round, so the repeated 第一节 stays hidden and 第二节 brings it back.
  for (const sectiontitle of ['第一节', '第一节', '第二节']) {
    service.fetchLearnHome.mockResolvedValue({ ...sent, record: { lessontitle: '杀法', sectiontitle } })
    await learn.init()
    seen.push(learn.isRecordShown)
    learn.dismissRecord()
  }
  expect(seen).toEqual([true, false, true])
})

it('takes the next lessons of a tab, and keeps those it has when there are none', async () => {
  const learn = open()
  await learn.init()
  await learn.exchange()
  expect(ids(learn.currentCatList)).toEqual([20])
  // An empty page isn't shown, but its `page: 1` is kept, so the exchange after it begins anew and
  // gets id 10.
  service.fetchTagLessons.mockResolvedValueOnce({ list: [], page: 1 })
  await learn.exchange()
  expect(ids(learn.currentCatList)).toEqual([20])
  await learn.exchange()
  expect(ids(learn.currentCatList)).toEqual([10])
})

it('asks anew for what is recommended once the user likes other things', async () => {
  const learn = open()
  await learn.init()
  learn.onCatTab(3)
  // `onCatTab` doesn't return its loading, so the list is polled.
  await expect.poll(() => ids(learn.currentCatList)).toEqual([13])
  learn.onCatTab(0)
  // The event drops the kept list of the 'user' tab without loading anything. The request follows
  // when the tab is chosen again, so the single answer 99 can still be set up after the event.
  emit(interestChangeEvent, undefined)
  service.fetchTagLessons.mockResolvedValueOnce({ list: rows(99), page: 1 })
  learn.onCatTab(3)
  await expect.poll(() => ids(learn.currentCatList)).toEqual([99])
})

it('unfolds a day once, and only one that may have more', async () => {
  const learn = open()
  await learn.init()
  expect(learn.lessons.map(learn.canUnfold)).toEqual([true, false])
  service.fetchMoreDayLessons.mockResolvedValue(rows(5, 6))
  await learn.unfold(learn.lessons[0]!)
  // The two further lessons follow the first four, and a day that has been unfolded can't be
  // unfolded again.
  expect([ids(learn.lessons[0]!.lesson), learn.canUnfold(learn.lessons[0]!)]).toEqual([[1, 2, 3, 4, 5, 6], false])
  // Loading anew for the same user keeps the day unfolded, so six lessons remain.
  await learn.init()
  expect(learn.lessons[0]!.lesson).toHaveLength(6)
})

it('names the sections of the page', async () => {
  const learn = open()
  await learn.init()
  // 每日精选 loses 每日 and leaves 精选. A bare 每日 leaves nothing, so the second day, at index 1, is
  // called 推荐2.
  expect(learn.lessons.map(dayTitle)).toEqual(['精选', '推荐2'])
  // The tabs cut the names as they were sent, without `dayTitle`, so both days read 每日.
  expect(anchorTabs(learn)).toEqual([{ id: 'la-rec0', name: '人气' }, { id: 'la-day0', name: '每日' }, { id: 'la-day1', name: '每日' }])
})
