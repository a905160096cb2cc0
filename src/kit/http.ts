import { isPatient } from './device'

const longest = 120_000

export interface HttpOptions {
  method?: 'GET' | 'POST'
  headers?: Record<string, string>
  body?: string
  /** In place of `body`: fields and files. */
  form?: FormData
  timeout?: number
  signal?: AbortSignal
  /** Arrives also when the page closes meanwhile; browsers allow this for small bodies only. */
  keepalive?: boolean
}

interface HttpReply {
  status: number
  text: string
}

/** Any HTTP status resolves. The text of a rejection is fit to be shown, or one of the two that callers know. */
export async function request(url: string, { method = 'GET', headers, body, form, timeout = longest, signal, keepalive }: HttpOptions = {}): Promise<HttpReply> {
  const stop = new AbortController()
  const abort = () => stop.abort()
  const timer = setTimeout(abort, isPatient() ? longest : Math.min(timeout, longest))
  signal?.addEventListener('abort', abort)
  if (signal?.aborted) abort()
  try {
    const reply = await fetch(url, { method, headers, body: method === 'GET' ? undefined : (form ?? body), signal: stop.signal, keepalive })
    return { status: reply.status, text: await reply.text() }
  } catch (cause) {
    if (signal?.aborted) throw new Error('request aborted', { cause })
    if (stop.signal.aborted) throw new Error('request timeout', { cause })
    throw new Error('网络未连接，请检查网络后重试', { cause })
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', abort)
  }
}
