import { request } from '@/kit/http'
import { errorText } from '@/network/connection/net-log'
import { getRuntimeConfig } from '@/network/connection/runtime-config'

export interface HttpRequestOptions {
  method?: 'GET' | 'POST'
  headers?: Record<string, string>
  body?: string
  timeout?: number
  keepalive?: boolean
}

export interface HttpReply {
  /** The status was 200 to 299. */
  ok: boolean
  status: number
  /** null for an empty body; fails for one that isn't JSON. */
  json(): unknown
}

export const formHeaders = { 'Content-Type': 'application/x-www-form-urlencoded;charset=UTF-8' }

/** Any status is an answer; only a request without one fails. */
export async function httpRequest(url: string, options: HttpRequestOptions = {}): Promise<HttpReply> {
  const { status, text } = await request(url, {
    ...options,
    headers: { 'X-Requested-With': 'XMLHttpRequest', ...options.headers },
    timeout: options.timeout || getRuntimeConfig().httpRequestTimeoutMs,
  }).catch((error: unknown) => {
    throw errorText(error) === 'request timeout' ? new Error('网络请求超时，请检查网络后重试') : error
  })
  return { ok: status >= 200 && status < 300, status, json: () => parse(text) }
}

function parse(text: string): unknown {
  if (text.trim() === '') return null
  try {
    return JSON.parse(text)
  } catch {
    throw new Error('invalid json')
  }
}
