import { computed, onScopeDispose, proxyRefs, ref, shallowRef } from 'vue'
import { systemClock } from '@/core/clock'
import { isPlainObject, memberOf, textOf } from '@/core/json'
import { withLimit } from '@/core/late'
import { errnoAlreadyOwned, errnoBindMobileFirst } from '@/core/protocol/errno'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { payCompanies, type OrderType, type PayCompany } from '@/core/protocol/shop'
import { toast } from '@/kit/dialogs'
import { isUndecided } from '@/network/api/api-reply'
import { errorText } from '@/network/connection/net-log'
import { toUserErrorText } from '@/network/user-error-text'
import { orderOf } from '@/network/wallet/shop-api'
import { phoneHints } from '@/page-services'
import { requireBoundAccountForPurchase } from '@/platform/auth/guest-prompts'
import { isNativePayAvailable, requestNativePay } from '@/services/pay/native-pay'
import { payPollDelays, pollPayResult, scanPayPollDelays } from '@/services/pay/poll-pay-result'
import { queueModal } from '@/utils/modal-queue'
import { navigatePage } from '@/utils/navigation'
import { trackEvent } from '@/utils/usage/track'
import { usageEventPayFail } from '@/utils/usage/usage-events'
import { shopApi } from '@/wiring'

export type Payment = ReturnType<typeof usePayment>

interface PaymentOptions {
  product: OrderType
  /** The page closes after a payment: until then nobody can pay again. */
  leaves?: boolean
  /** It can be had once: who has it already got what he wanted. */
  isUnique?: boolean
  onPaid(message: string): void
  /** The order was refused for this reason, which the user has read. */
  onRefused?(errno: number): void
  /** The company took the payment, and the service hasn't heard of it yet; the user has read that, too. */
  onPending?(): void
  onOrdered?(orderid: string, method: string): void
}

interface Wanted {
  method: string
  /** Tells it from whatever else is sold on the page. */
  item: string
  order(): Promise<ResultRecord>
  /** Asked after the user has proven who he is. */
  confirm?(): Promise<boolean>
  /** How the order is paid where the method isn't one that every page has; true when it is paid. */
  payBy?(orderid: string): Promise<boolean>
}

type Stage = 'order' | 'credit' | 'prepay' | 'native' | 'query' | 'iap_verify'

const lastLookMs = 3000
function isCompany(method: string): method is PayCompany {
  return memberOf(payCompanies, method) !== undefined
}

export function trackPayFail(product: OrderType, pay: string, stage: Stage, { orderid = '', code, msg = '' }: { orderid?: string; code?: number; msg?: string }): void {
  trackEvent(usageEventPayFail, {
    product, pay, stage, ...(orderid && { orderid }), ...(code !== undefined && { code }), ...(msg && { msg: msg.slice(0, 60) }),
  })
}

/** Orders something and has it paid, once however often the user taps. */
export function usePayment({ product, leaves = false, isUnique = false, onPaid, onRefused = () => {}, onPending = () => {}, onOrdered = () => {} }: PaymentOptions) {
  /** While he is asked nothing is under way, though he can't begin anew. */
  const stage = ref<'' | 'asked' | 'ordered'>('')
  const confirming = ref(false)
  /** A code that waits to be scanned with another phone. */
  const scan = shallowRef<{ company: PayCompany; orderid: string; url: string } | null>(null)
  /** Was to be paid from the balance, and nobody knows whether it is: asking for the same order again pays nothing twice. */
  let unanswered: { item: string; orderid: string } | null = null
  let isOpen = true
  onScopeDispose(() => void (isOpen = false))

  async function pay({ confirm, ...wanted }: Wanted): Promise<void> {
    if (stage.value) return
    stage.value = 'asked'
    let isPaid = false
    try {
      const isReady = requireBoundAccountForPurchase() && (await phoneHints.promptBindPhoneBeforePurchase()) && (!confirm || (await confirm()))
      if (isReady) stage.value = 'ordered'
      isPaid = isReady && (await run(wanted))
    } catch (error) {
      toast(toUserErrorText(error, '支付未完成'))
    }
    stage.value = isPaid && leaves ? 'ordered' : ''
  }

  async function run({ method, item, order, payBy }: Omit<Wanted, 'confirm'>): Promise<boolean> {
    if (method !== 'credit' && !isCompany(method) && !payBy) {
      toast('该支付方式暂不支持')
      return false
    }
    const settle = (orderid: string) => {
      if (payBy) return payBy(orderid)
      return isCompany(method) ? payOutside(method, orderid) : payFromBalance(item, orderid)
    }
    if (!payBy && unanswered?.item === item) return settle(unanswered.orderid)
    const reply = await order()
    if (isDone(reply)) return finish(reply.message)
    const orderid = orderOf(reply)
    if (orderid) {
      onOrdered(orderid, method)
      return settle(orderid)
    }
    const { errno, message } = reply
    toast(message || '下单失败')
    if (errno === errnoBindMobileFirst) void navigatePage('/pages/mine/phone')
    else if (errno !== errnoAlreadyOwned) trackPayFail(product, method, 'order', { code: errno, msg: message })
    onRefused(errno)
    return false
  }

  function isDone({ errno }: Pick<ResultRecord, 'errno'>): boolean {
    return isUnique && errno === errnoAlreadyOwned
  }

  async function payFromBalance(item: string, orderid: string): Promise<boolean> {
    unanswered = { item, orderid }
    const reply = await shopApi.payFromBalance(product, orderid)
    if (!isUndecided(reply)) unanswered = null
    if (succeeded(reply) || isDone(reply)) return finish(reply.message)
    trackPayFail(product, 'credit', 'credit', { orderid, code: reply.errno, msg: reply.message })
    toast(reply.message || '支付未完成')
    onRefused(reply.errno)
    return false
  }

  async function payOutside(company: PayCompany, orderid: string): Promise<boolean> {
    const isHere = await isNativePayAvailable(company)
    const { data, ...reply } = await shopApi.preparePayment(company, product, orderid, isHere ? 0 : 1)
    // The user has left: nothing is to open over the page where he is now.
    if (!isOpen) return false
    if (isDone(reply)) return finish(reply.message)
    if (reply.errno !== 0) {
      trackPayFail(product, company, 'prepay', { orderid, msg: reply.message })
      toast(reply.message || '发起支付失败')
      if (unanswered?.orderid === orderid && !isUndecided(reply)) {
        unanswered = null
        onRefused(reply.errno)
      }
      return false
    }
    if (!isHere) {
      scan.value = { company, orderid, url: textOf(isPlainObject(data) ? data.qrcode : data) }
      return false
    }
    try {
      await requestNativePay(company, data)
    } catch (error) {
      // Whoever closes the company's page may have paid just before.
      const query = shopApi.queryPayment(company, product, orderid)
      const reply = await withLimit(query, lastLookMs, systemClock, () => new Error('timeout')).catch(() => null)
      if (reply && succeeded(reply)) return finish(reply.message)
      const text = errorText(error)
      trackPayFail(product, company, 'native', { orderid, msg: text })
      if (!reply) return leaveOpen()
      toast(/cancel/i.test(text) ? '已取消支付' : toUserErrorText(error, '支付未完成'))
      return false
    }
    const { ok, message, networkOnly } = await pollPayResult(systemClock, () => shopApi.queryPayment(company, product, orderid), payPollDelays)
    if (ok) return finish(message)
    trackPayFail(product, company, 'query', { orderid, msg: networkOnly ? 'network' : message })
    return leaveOpen()
  }

  /** Nobody can tell now whether it is paid. */
  async function leaveOpen(): Promise<boolean> {
    await queueModal({
      everywhere: true,
      title: '支付结果确认中',
      content: '如已完成付款，请勿重复支付，系统会自动到账（通常 1 分钟内）。长时间未到账请联系客服。',
      showCancel: false,
      confirmText: '知道了',
    })
    if (isOpen) onPending()
    return false
  }

  function finish(message: string): boolean {
    onPaid(message)
    return true
  }

  return proxyRefs({
    paying: computed(() => stage.value !== ''),
    /** He has answered all questions. */
    ordered: computed(() => stage.value === 'ordered'),
    scan,
    /** The result of a scanned payment is asked for. */
    confirming,
    pay,
    /** The user says that he has paid with another phone. */
    async confirmScan(): Promise<void> {
      if (confirming.value || !scan.value) return
      confirming.value = true
      const { company, orderid } = scan.value
      const { ok, message } = await pollPayResult(systemClock, () => shopApi.queryPayment(company, product, orderid), scanPayPollDelays)
      confirming.value = false
      if (!ok) return toast(message || '未查询到支付结果')
      scan.value = null
      if (leaves) stage.value = 'ordered'
      finish(message)
    },
    closeScan: () => void (scan.value = null),
  })
}
