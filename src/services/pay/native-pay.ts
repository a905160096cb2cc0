import { paymentProviders, requestPayment } from '@/kit/payments'
import type { PayCompany } from '@/core/protocol/shop'

const providers: Readonly<Record<PayCompany, string>> = { wechat: 'wxpay', ali: 'alipay' }

/** Whether the user can pay on this very phone. */
export async function isNativePayAvailable(company: PayCompany): Promise<boolean> {
  return (await paymentProviders().catch((): string[] => [])).includes(providers[company])
}

/** Rejects when nothing was paid. */
export function requestNativePay(company: PayCompany, orderInfo: unknown): Promise<void> {
  return requestPayment(providers[company], typeof orderInfo === 'string' ? orderInfo : JSON.stringify(orderInfo))
}
