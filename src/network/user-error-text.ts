import { errorText } from './connection/net-log'

const texts: [pattern: RegExp, text: string][] = [
  [/socket not connected|xhr poll error|websocket error|wssRuntimeConfig/i, '网络未连接，请检查网络后重试'],
  [/socket closed|dial superseded/i, '连接已断开，请重试'],
  [/timeout|连接游戏服超时/i, '请求超时，请重试'],
  [/session redirect pending/i, '请先登录'],
]

/** What a user reads about a call that got no answer; texts for developers are no help to him. */
export function toUserErrorText(error: unknown, fallback = '操作失败'): string {
  const text = errorText(error)
  return texts.find(([pattern]) => pattern.test(text))?.[1] ?? (/\p{Script=Han}/u.test(text) ? text : fallback)
}
