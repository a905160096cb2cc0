/*
 * Gets a session for the stored user in at most three calls: enter, then, if that fails,
 * initialize and one more enter. A failed answer that ends the run has its errno turned into false
 * or null, and a lost login is reported on the way. Rejected calls aren't caught here, so they
 * reach the caller.
 */
import type { Clock } from '@/core/clock'
import { errnoFailed, errnoLoginGone } from '@/core/protocol/errno'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { routeInitialize } from '@/core/protocol/routes'
import { numericUid, readStoredUserinfo } from '@/utils/session'
import { netLog } from './net-log'
import { unwrapped } from './send-message'

interface EnterStepOptions {
  clock: Clock
  client: { send(route: string, body: unknown): Promise<unknown> }
  enterByStoredUser(): Promise<ResultRecord>
  getTenant(): { uniacid: number; platform: string }
  /** The service doesn't know this login any more. */
  onLoginGone(): void
}

/** Enters the stored user's session: true entered, false refused, null when the server couldn't tell. */
export function createEnterStep(options: EnterStepOptions): () => Promise<boolean | null> {
  async function initialize(uid: number, originuid: string): Promise<ResultRecord> {
    const { uniacid, platform } = options.getTenant()
    const common = { uniacid: String(uniacid), platform, timestamp: options.clock.now(), isProduction: 1 }
    return unwrapped(await options.client.send(routeInitialize, { uid, originuid, ...common }))
  }

  // Expects a failed answer. Only errnoFailed leaves the matter open as null; any other errno, a
  // lost login included, is a definite false.
  function refused({ errno }: ResultRecord): boolean | null {
    if (Number(errno) === errnoLoginGone) options.onLoginGone()
    return Number(errno) === errnoFailed ? null : false
  }

  return async () => {
    const user = readStoredUserinfo()
    const uid = user && numericUid(user.uid)
    if (!user || uid === null) return false
    const first = await options.enterByStoredUser()
    if (succeeded(first)) return true
    // Only a lost login ends the run here; even errnoFailed from the first enter still goes on to
    // initialize.
    if (Number(first.errno) === errnoLoginGone) return refused(first)

    const initialized = await initialize(uid, String(user.originuid))
    if (!succeeded(initialized)) {
      netLog('[enter] initialize 自愈失败', initialized.errno)
      return refused(initialized)
    }
    netLog('[enter] enter 失败 → initialize 自愈成功，重试 enter')
    const second = await options.enterByStoredUser()
    // There is no third enter: if this one answers errnoFailed, the result is null.
    return succeeded(second) || refused(second)
  }
}
