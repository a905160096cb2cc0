import { computed, proxyRefs, ref, type Ref } from 'vue'
import type { Coupon } from '@/network/wallet/wallet-api'
import type { CourseOffer } from './course-offer'
import { specDaysText, specDownloadText, type LessonSpec } from './lesson-spec'

const cents = (yuan: number): number => Math.round(yuan * 100) / 100

/** What of the offer the user takes: a plan, a coupon, and what both come to. */
export function useOrderChoice(offer: Readonly<Ref<CourseOffer | null>>) {
  const specId = ref('')
  /** "" for none. */
  const couponId = ref('')
  /** From then on the coupon is his own affair. */
  let hasPicked = false

  const spec = computed(() => offer.value?.specs.find((one) => one.specId === specId.value) ?? offer.value?.specs[0])
  const full = computed(() => spec.value?.price ?? 0)
  const fits = (coupon: Coupon): boolean => Number(coupon.conditions) <= full.value
  const coupons = computed(() => (spec.value ? (offer.value?.coupons ?? []).filter(fits) : []))
  const disabledCoupons = computed(() => [...(offer.value?.disabledCoupons ?? []), ...(offer.value?.coupons ?? []).filter((coupon) => !coupons.value.includes(coupon))])
  const coupon = computed(() => coupons.value.find(({ id }) => id === couponId.value))

  /** The coupon that fits is taken until the user has a will of his own; one that doesn't fit any more goes. */
  function settleCoupon() {
    if (!coupon.value) couponId.value = ''
    if (!hasPicked) couponId.value = coupons.value[0]?.id ?? ''
  }

  return proxyRefs({
    spec,
    coupons,
    disabledCoupons,
    coupon,
    isRecommended: computed(() => coupon.value !== undefined && coupon.value === coupons.value[0]),
    couponText: computed(() => {
      if (!coupons.value.length) return '暂无可用'
      return coupon.value ? `-¥${coupon.value.amount}` : '不使用'
    }),
    specText: computed(() => (spec.value ? `${specDaysText(spec.value)} · ${specDownloadText(spec.value)}` : '')),
    /** What is to be paid. */
    price: computed(() => Math.max(0, cents(full.value - (coupon.value?.amount ?? 0)))),
    discount: computed(() => Math.max(0, cents((spec.value?.originalPrice ?? full.value) - full.value))),

    /** After a new offer has come: what the user has chosen before stays, where it still exists. */
    settle() {
      const specs = offer.value?.specs ?? []
      if (!specs.some((one) => one.specId === specId.value)) specId.value = (specs.find(({ isChosen }) => isChosen) ?? specs[0])?.specId ?? ''
      settleCoupon()
    },
    pickSpec(picked: LessonSpec) {
      specId.value = picked.specId
      settleCoupon()
    },
    pickCoupon(picked: Coupon | null) {
      if (picked && !fits(picked)) return
      hasPicked = true
      couponId.value = picked?.id ?? ''
    },
  })
}
