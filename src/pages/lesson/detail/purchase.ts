/*
 * Handles buying, claiming, giving and collecting a lesson. Buying, giving and collecting check
 * the login first; a visitor's wish is resumed after it, once the lesson has been loaded again for
 * his account. Events from payment and favourites, and the return to this page, bring in what has
 * happened elsewhere.
 */
import { onScopeDispose, proxyRefs } from 'vue'
import { collectChangedEvent, toggleCollect } from '@/components/lesson/collect'
import { errnoAlreadyOwned } from '@/core/protocol/errno'
import { succeeded } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { on } from '@/kit/events'
import { onPage } from '@/kit/pages'
import { toUserErrorText } from '@/network/user-error-text'
import { lessonApi } from '@/page-services'
import { buySuccessEvent } from '@/services/pay/buy-success'
import { navigatePage } from '@/utils/navigation'
import { hasStoredUid } from '@/utils/session'
import { requireLogin, shopApi } from '@/wiring'
import type { Lesson } from '../course/lesson'

/** How a lesson becomes the user's own, or a friend's, or one of his favourites. `onOwned`: a free one is his now. */
export function usePurchase(lesson: Lesson, onOwned: () => void) {
  // Bars a second order while the first is still under way.
  let claiming = false
  let hidden = false

  /** Goes on with what a visitor wanted, unless his account has it already. */
  async function afterLogin(act: () => void, isDone = () => false, done = ''): Promise<void> {
    // The reload comes first because `isDone` reads what the lesson is to the account that has
    // just logged in.
    await lesson.load()
    if (isDone()) toast(done)
    else act()
  }

  /** What costs nothing needs no cashier. */
  async function claim(): Promise<void> {
    if (claiming) return
    claiming = true
    try {
      const reply = await shopApi.orderLesson({ id: lesson.id, method: '', spec_id: 0, coupon_id: 0, expected_price: lesson.facts.price })
      // Owning it already is as good as a success: the lesson is reloaded and `onOwned` called all
      // the same.
      if (!succeeded(reply) && reply.errno !== errnoAlreadyOwned) return toast(reply.message || '操作失败')
      await lesson.load()
      onOwned()
    } catch (error) {
      toast(toUserErrorText(error))
    } finally {
      claiming = false
    }
  }

  function buy(): void {
    if (!requireLogin({ resume: () => void afterLogin(buy, () => lesson.isbuy === 1, '你已购买该课程，可直接学习') })) return
    if (lesson.facts.isFree) void claim()
    else void navigatePage(`/pages/lesson/order?id=${encodeURIComponent(lesson.id)}`)
  }

  function give(uid: string): void {
    if (!requireLogin({ resume: () => void afterLogin(() => give(uid)) })) return
    void navigatePage(`/pages/lesson/order?id=${encodeURIComponent(lesson.id)}&giftUid=${encodeURIComponent(uid)}`)
  }

  async function collect(): Promise<void> {
    if (!lesson.detail) return
    // A lesson that is already among the account's favourites is only reported after login, not
    // toggled once more.
    const resume = () => void afterLogin(() => void collect(), () => lesson.detail?.isCollect === 1, '已收藏')
    if (!requireLogin({ resume })) return
    await toggleCollect('lesson', lesson.id)
  }

  onScopeDispose(on(buySuccessEvent, ({ id, seriesId }) => {
    // The purchase of a series or bundle that this lesson belongs to counts as well; those ids are
    // compared as text, so 12 matches "12".
    const { series, bundles } = lesson.detail ?? { series: null, bundles: [] }
    if (id === lesson.id || [series, ...bundles].some((one) => one && String(one.id) === seriesId)) void lesson.load()
  }))

  onScopeDispose(on(collectChangedEvent, ({ type, id, collected }) => {
    if (type === 'lesson' && id === lesson.id) lesson.showCollected(collected)
  }))

  onPage({
    onHide() {
      hidden = true
    },
    /** It may have been paid for where nobody told this page. */
    async onShow() {
      const isOpen = () => lesson.detail !== null && !lesson.loading && lesson.isbuy === 0 && !lesson.facts.isFree
      if (!hidden || !isOpen() || !hasStoredUid()) return
      // `isOpen` is asked again after the wait: meanwhile a buy event may have started a load or
      // brought the purchase.
      if ((await lessonApi.fetchLessonIsBuy(lesson.id)) > 0 && isOpen()) void lesson.load()
    },
  })

  return proxyRefs({ buy, give, collect })
}
