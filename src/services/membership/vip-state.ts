import { stored } from '@/utils/stored'

const dayMs = 86_400_000
const soonDays = 7

export const qvxProductKey = 'qvx'

/** The membership of a teacher's courses. */
export function lessonProductKey(level: string): string {
  return `lesson:${level}`
}

/** A membership as the server tells of it; only an open one has its dates. */
export interface Membership {
  opened: boolean
  /** The last day, "2027-1-31", or a text with "永久". */
  validity: string
  /** "剩余3天", or a text with "永久". */
  remainTime: string
}

export interface VipState {
  state: 'permanent' | 'active' | 'expiring' | 'expired' | 'none'
  /** Left, or since the end. */
  days: number
  validity: string
}

export function computeVipState({ opened, validity, remainTime, lastValidity, now = Date.now() }: Membership & { lastValidity: string; now?: number }): VipState {
  const [until, remaining] = [validity.trim(), remainTime.trim()]
  if (!opened) {
    const ended = validityEndMs(lastValidity)
    if (ended === null || ended > now) return { state: 'none', days: 0, validity: '' }
    return { state: 'expired', days: Math.max(1, Math.ceil((now - ended) / dayMs)), validity: lastValidity }
  }
  if (`${until}${remaining}`.includes('永久')) return { state: 'permanent', days: 0, validity: '永久' }
  const end = validityEndMs(until)
  const told = /剩余\s*(\d+)\s*天/.exec(remaining)?.[1]
  const days = told ? Number(told) : end === null ? 0 : Math.max(0, Math.ceil((end - now) / dayMs))
  return { state: days >= 1 && days <= soonDays ? 'expiring' : 'active', days, validity: until }
}

/** What the user reads about a membership, "" where there is nothing to say. */
interface VipStateTexts {
  /** Under the name on its card. */
  sub: string
  tag: string
  status: string
  notice: string
  modalTitle: string
  modalContent: string
}

export function vipStateTexts(name: string, { state, days, validity }: VipState, defaultSub = ''): VipStateTexts {
  const date = validity.trim().replace(/^\d+-0?(\d+)-0?(\d+)$/, '$1月$2日')
  const quiet = { notice: '', modalTitle: '', modalContent: '' }
  switch (state) {
    case 'permanent':
      return { ...quiet, sub: '永久有效', tag: '永久', status: 'VIP：永久有效' }
    case 'active':
      return {
        ...quiet,
        sub: validity ? `${validity}到期` : '已开通',
        tag: days ? `剩余${days}天` : '已开通',
        status: validity ? `VIP：有效期至 ${validity}` : 'VIP：已开通',
      }
    case 'expiring':
      return {
        sub: `剩余${days}天到期·去续费`,
        tag: `即将到期·剩余${days}天`,
        status: `VIP：有效期至 ${validity}（还剩${days}天）`,
        notice: `你的${name}将于${date}到期，提前续费权益自动顺延`,
        modalTitle: `${name}即将到期`,
        modalContent: `你的${name}将于${date}到期（还剩${days}天），续费后权益自动顺延，不损失剩余天数。`,
      }
    case 'expired':
      return {
        sub: `已过期${days}天·续费恢复`,
        tag: '已过期',
        status: `VIP：已于${date}到期`,
        notice: `你的${name}已于${date}到期，续费后即可恢复全部权益`,
        modalTitle: `${name}已到期`,
        modalContent: `你的${name}已于${date}到期，续费后即可继续使用全部权益。`,
      }
    case 'none':
      return { ...quiet, sub: defaultSub, tag: '未开通', status: 'VIP：未开通' }
  }
}

/** The state now. The last day of an open membership is kept: later it tells one that has ended from none. */
export function trackVipExpiry(uid: string, product: string, membership: Membership, { persist = true } = {}): VipState {
  const last = lastValidity(uid, product)
  const state = computeVipState({ ...membership, lastValidity: uid && !membership.opened ? last.read() : '' })
  if (membership.opened && persist && uid && state.validity) last.write(state.validity)
  return state
}

function lastValidity(uid: string, product: string) {
  return stored(`vip:lastValidity:${uid}:${product}`, { read: (value) => String(value ?? '') })
}

/** The first moment after the last day. */
function validityEndMs(validity: string): number | null {
  const [, year, month, day] = /^(\d{4})-(\d{1,2})-(\d{1,2})$/.exec(validity.trim()) ?? []
  return year ? new Date(Number(year), Number(month) - 1, Number(day)).getTime() + dayMs : null
}
