/*
 * Turns a web request into a call of a registered operation: it finds the login, reads the form,
 * checks signature and form, then waits for a turn. Operations start only when their turn comes.
 */
import { errnoBadSign } from '@/core/protocol/errno'
import type { Login } from '../core/login'
import { badRequest, refuse } from '../core/refusal'
import { tooMuch, type Registry } from './registry'
import { isSigned, type SignSettings } from './signature'
import { isTangled } from './tangle'
import { usersLongest, visitorsLongest, type Turns } from './turns'
import { json, type WebHandler, type WebReply } from './web'

interface ApiOptions {
  registry: Registry
  settings: SignSettings
  turns: Turns
  checkLogin(uid: unknown, token: unknown): Login | null
}

/** The business API: `do` names the controller, `op` the operation, the body is a form. */
export function apiHandler({ registry, settings, turns, checkLogin }: ApiOptions): WebHandler {
  return async (request) => {
    const { query, address, asker } = request
    const login = checkLogin(query.get('appuid'), query.get('originuid'))
    const uid = login?.uid ?? 0
    // A visitor has no uid, so his request itself stands as the account.
    const account = uid || request
    const form = (await request.read(uid ? usersLongest : visitorsLongest, account)).toString()
    if (!isSigned(request.search, settings)) throw refuse('签名错误', errnoBadSign)
    if (isTangled(form, '&')) throw badRequest()
    const name = `${query.get('do') ?? ''}/${query.get('op') ?? ''}`
    return new Promise((resolve) => {
      const call = { uid, login, address, asker, size: form.length, system: query.get('Osystem') ?? '' }
      // When a field comes twice in the form, the last one counts.
      const answer = async (): Promise<WebReply> => json(await registry.answer(name, call, Object.fromEntries(new URLSearchParams(form))))
      const run = (): Promise<WebReply> => {
        const answered = answer()
        // The caller gets the same promise that the turns get, so a failure reaches him too.
        resolve(answered)
        return answered
      }
      // When no turn is granted, run isn't called and this reply settles the promise instead.
      if (!turns.take({ address: asker, account }, { run, size: form.length })) resolve(json(tooMuch))
    })
  }
}
