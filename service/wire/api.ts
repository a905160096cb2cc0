import { errnoBadSign } from '@/core/protocol/errno'
import type { Login } from '../core/login'
import { badRequest, refuse } from '../core/refusal'
import type { Intake } from './intake'
import { tooMuch, type Registry } from './registry'
import { isSigned, type SignSettings } from './signature'
import { isTangled } from './tangle'
import type { Turns } from './turns'
import { json, type WebHandler, type WebRequest } from './web'

interface ApiOptions {
  registry: Registry
  settings: SignSettings
  intake: Intake
  turns: Turns
  checkLogin(uid: unknown, token: unknown): Login | null
}

/** The business API: `do` names the controller, `op` the operation, the body is a form. */
export function apiHandler({ registry, settings, intake, turns, checkLogin }: ApiOptions): WebHandler {
  async function readForm(request: WebRequest, uid: number): Promise<string> {
    const size = Number(request.headers['content-length'] ?? 0)
    try {
      return (await request.read(intake.allows(request, uid, size) ? size : 0)).toString()
    } finally {
      intake.end(request)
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
      const call = { uid, login, address, asker, system: query.get('Osystem') ?? '' }
      const answer = async () => json(await registry.answer(name, call, Object.fromEntries(new URLSearchParams(form))))
      if (!turns.take(uid || asker, { run: () => resolve(answer()), size: form.length })) resolve(json(tooMuch))
    })
  }
}
