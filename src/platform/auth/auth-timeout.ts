import type { Clock } from '@/core/clock'
import { providerLabels, type ProviderName } from '@/core/protocol/providers'
import { on } from '@/kit/events'
import { eventAppHidden, eventAppResumed } from '@/utils/app-events'

/** The company's app must have come to the front by then. */
const openTimeoutMs: Partial<Record<ProviderName, number>> = { weixin: 10_000 }
/** Back in this app, the answer must have come by then. */
const resultTimeoutMs: Partial<Record<ProviderName, number>> = { weixin: 15_000, qq: 5000 }

const noAnswer: Partial<Record<ProviderName, string>> = {
  qq: 'QQ 没有返回授权结果。若 QQ 提示版本过期，请升级 QQ，或改用微信、手机号登录',
}

/** Ends a login at a company's app that never opened, or came back without an answer. */
export function raceAuthTimeout<T>(provider: ProviderName, start: () => Promise<T>, clock: Clock): Promise<T> {
  const label = providerLabels[provider]
  const openMs = openTimeoutMs[provider]
  const resultMs = resultTimeoutMs[provider]
  if (!resultMs) return start()
  let stopWaiting = () => {}
  let stopListening = () => {}
  return new Promise<T>((resolve, reject) => {
    const waitFor = (ms: number, text: string) => {
      stopWaiting()
      stopWaiting = clock.after(ms, () => reject(new Error(text)))
    }
    if (openMs) waitFor(openMs, `没有打开${label}。若系统询问是否打开${label}，请点「打开」；也可以换其他方式登录`)
    const offHidden = on(eventAppHidden, () => stopWaiting())
    const offResumed = on(eventAppResumed, () => waitFor(resultMs, noAnswer[provider] ?? `${label}没有返回授权结果，请重试或换其他方式登录`))
    stopListening = () => {
      offHidden()
      offResumed()
    }
    start().then(resolve, reject)
  }).finally(() => {
    stopWaiting()
    stopListening()
  })
}
