import { native } from './native'
import { payOnPage } from './payment-frame'

declare module './native' {
  interface Plugins {
    /** The phone's payment service, which asks the apps of other companies. */
    Payments: {
      /** Such as "wxpay" and "alipay". */
      providers(): Promise<string[]>
      /** Rejects when nothing was paid; the text has "cancel" in it when the user didn't want to. */
      pay(provider: string, orderInfo: string): Promise<void>
    }
    /** The store that the app came from, where it sells what is in the app. */
    Store: {
      buy(productId: string): Promise<StorePayment>
    }
  }
}

export interface StorePayment {
  receipt: string
  transactionId: string
}

/** Where no company is asked, the service's own page stands in for these. */
const standInProviders = ['wxpay', 'alipay']

export async function paymentProviders(): Promise<readonly string[]> {
  return native('Payments')?.providers() ?? standInProviders
}

/** `orderInfo` is what the service has prepared for that company. */
export function requestPayment(provider: string, orderInfo: string): Promise<void> {
  const phone = native('Payments')
  return phone ? phone.pay(provider, orderInfo) : payOnPage(orderInfo)
}

/** Null where no store sells. */
export const appStore = () => native('Store')
