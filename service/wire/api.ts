import { errnoBadSign } from '@/core/protocol/errno'
import type { Login } from '../core/login'
import { badRequest, refuse } from '../core/refusal'
import type { Registry } from './registry'
import { isSigned, type SignSettings } from './signature'
import { isTangled } from './tangle'
import { json, type WebHandler } from './web'

const megabyte = 1024 * 1024
/** Pictures travel as data URLs in the form; only a user sends any. */
const longestForm = { visitor: megabyte, user: 48 * megabyte }

interface ApiOptions {
  registry: Registry
  settings: SignSettings
  checkLogin(uid: unknown, token: unknown): Login | null
}

/** The business API: `do` names the controller, `op` the operation, the body is a form. */
export function apiHandler({ registry, settings, checkLogin }: ApiOptions): WebHandler {
  return async (request) => {
    const { query } = request
    const login = checkLogin(query.get('appuid'), query.get('originuid'))
    const body = (await request.read(login ? longestForm.user : longestForm.visitor)).toString()
    if (!isSigned(request.search, settings)) throw refuse('签名错误', errnoBadSign)
    if (isTangled(body, '&')) throw badRequest()
    const name = `${query.get('do') ?? ''}/${query.get('op') ?? ''}`
    const fields = Object.fromEntries(new URLSearchParams(body))
    return json(await registry.answer(name, { uid: login?.uid ?? 0, login, address: request.address }, fields))
  }
}
