import { errnoBadSign } from '@/core/protocol/errno'
import type { Login } from '../core/login'
import { badRequest, refuse } from '../core/refusal'
import { tooMuch, type Registry } from './registry'
import { isSigned, type SignSettings } from './signature'
import { isTangled } from './tangle'
import type { Turns } from './turns'
import { json, type WebHandler, type WebRequest } from './web'

const megabyte = 1024 * 1024
/** Pictures travel as data URLs in the form; only a user sends any. */
const longestForm = { visitor: 64 * 1024, user: 48 * megabyte }

interface ApiOptions {
  registry: Registry
  settings: SignSettings
  turns: Turns
  checkLogin(uid: unknown, token: unknown): Login | null
}

/** The business API: `do` names the controller, `op` the operation, the body is a form. */
export function apiHandler({ registry, settings, turns, checkLogin }: ApiOptions): WebHandler {
  /** How much of an account's forms is on its way. */
  const underWay = new Map<number, number>()

  async function readForm(request: WebRequest, uid: number): Promise<string> {
    if (!uid) return (await request.read(longestForm.visitor)).toString()
    const size = Number(request.headers['content-length'] ?? longestForm.user)
    const before = underWay.get(uid) ?? 0
    underWay.set(uid, before + size)
    try {
      return (await request.read(longestForm.user - before)).toString()
    } finally {
      const rest = (underWay.get(uid) ?? 0) - size
      if (rest > 0) underWay.set(uid, rest)
      else underWay.delete(uid)
    }
  }

  return async (request) => {
    const { query, address, asker } = request
    const login = checkLogin(query.get('appuid'), query.get('originuid'))
    const uid = login?.uid ?? 0
    const form = await readForm(request, uid)
    if (!isSigned(request.search, settings)) throw refuse('签名错误', errnoBadSign)
    if (isTangled(form, '&')) throw badRequest()
    const name = `${query.get('do') ?? ''}/${query.get('op') ?? ''}`
    return new Promise((resolve) => {
      const call = { uid, login, address, asker }
      const answer = async () => json(await registry.answer(name, call, Object.fromEntries(new URLSearchParams(form))))
      if (!turns.take(uid || asker, { run: () => resolve(answer()), size: form.length })) resolve(json(tooMuch))
    })
  }
}
