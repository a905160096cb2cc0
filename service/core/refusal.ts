import { errnoBadRequest, errnoRefused, sessionLostErrno } from '@/core/protocol/errno'

/** Thrown by whatever says no; the caller gets its number and its sentence. */
export class Refusal extends Error {
  readonly errno: number
  readonly data: unknown

  constructor(errno: number, message: string, data: unknown = null) {
    super(message)
    this.errno = errno
    this.data = data
  }
}

export function refuse(message: string, errno: number = errnoRefused, data: unknown = null): Refusal {
  return new Refusal(errno, message, data)
}

/** For what only somebody who is logged in can ask. */
export function loginNeeded(): Refusal {
  return new Refusal(sessionLostErrno, '请先登录')
}

export function badRequest(message = '参数错误'): Refusal {
  return new Refusal(errnoBadRequest, message)
}
