/*
 * Buys a top-up through the App Store and has the service credit it. The store is asked first; its
 * receipt then goes to the service together with the order it belongs to. Only a successful reply
 * counts as bought, and each way of failing tells the user something different.
 */
import { trackPayFail } from '@/components/pay/payment'
import { succeeded } from '@/core/protocol/result'
import { device } from '@/kit/device'
import { toast } from '@/kit/dialogs'
import { appStore, type StorePayment } from '@/kit/payments'
import { errorText } from '@/network/connection/net-log'
import { toUserErrorText } from '@/network/user-error-text'
import { isFinalReceipt } from '@/services/pay/store-receipts'
import { queueModal } from '@/utils/modal-queue'
import { storeReceipts } from '@/wiring'

/**
 * Answers false only after telling the user why, so callers need no message of their own.
 */
export function canBuyInStore(productId: string): boolean {
  if (!appStore()) toast('当前环境不支持 Apple 内购')
  else if (!productId) toast('该档位不支持 Apple 支付')
  else return true
  return false
}

/** True when the service has credited it. What the store was paid for is never lost: the receipt stays until it is decided on. */
export async function buyInStore(orderid: string, productId: string): Promise<boolean> {
  const payment = await askStore(orderid, productId)
  // Null means that nothing was bought. A failure has been reported by then, so there is nothing
  // to settle.
  if (!payment) return false
  const { receipt, transactionId } = payment
  const reply = await storeReceipts.settle({ ordertype: 'credit2', orderid, receipt, transactionId, productId, version: device.appVersion })
  if (reply && succeeded(reply)) return true
  // No reply at all is tracked as code -1 with the message "network", which keeps it apart from a
  // refusal by the service.
  trackPayFail('credit2', 'iap', 'iap_verify', { orderid, code: reply?.errno ?? -1, msg: reply?.message || 'network' })
  // A final answer gets a short toast. Anything else is still open after the payment, so a dialog
  // asks the user not to buy again. It isn't awaited: false is returned while it may still be
  // showing.
  if (isFinalReceipt(reply)) toast(reply?.message || '充值未完成')
  else {
    void queueModal({
      everywhere: true,
      title: '充值确认中',
      content: 'Apple 已扣款的充值不会丢失，系统会自动补到账（回到 App 或再进本页时）。请勿重复购买；长时间未到账请联系客服。',
      showCancel: false,
      confirmText: '知道了',
    })
  }
  return false
}

/**
 * Gives null both without a store and after a failed purchase. A cancelled purchase is known only
 * by "cancel" in the error text, in any case; it is tracked like other failures but gets a milder
 * message.
 */
async function askStore(orderid: string, productId: string): Promise<StorePayment | null> {
  try {
    return (await appStore()?.buy(productId)) ?? null
  } catch (error) {
    const text = errorText(error)
    trackPayFail('credit2', 'iap', 'native', { orderid, msg: text })
    toast(/cancel/i.test(text) ? '已取消购买' : toUserErrorText(error, '购买未完成'))
    return null
  }
}
