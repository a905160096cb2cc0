import type { Op, OpTable } from './op'
import type { CommonData, LoginReply, SettingName } from './rows'
import * as names from './routes'

type Named<Prefix extends string> = { [K in keyof typeof names]: K extends `${Prefix}${string}` ? (typeof names)[K] : never }[keyof typeof names]

export type Route = Named<'route'>
export type PushName = Named<'push'>

export const routes = Object.values(names).filter((name): name is Route => typeof name === 'string' && name.includes('Handler.'))
export const pushNames = Object.values(names).filter((name): name is PushName => typeof name === 'string' && name.startsWith('on'))

/** Added to every request by the app; the service reads none of them to tell who asks. */
export interface BaseFields {
  uniacid: string
  platform: string
  timestamp: number
  isProduction: number
  uid?: number
}

/** The routes whose fields are settled; the others take and answer anything until their turn comes. */
interface TypedRoutes {
  'connector.entryHandler.enter': Op<{ uid: number; originuid: string; cver: number; uniacid?: number }, null>
  'connector.entryHandler.login': Op<object, LoginReply>
  'game.gameHandler.initialize': Op<{ uid: number; originuid: string }, null>
  'ws.wsHandler.getCommonData': Op<object, CommonData>
  'ws.wsHandler.updateSetting': Op<{ type: SettingName; value: number }, null>
}

export type SocketOps = OpTable<Route, TypedRoutes>

interface TypedPushes {
  onKick: null
}

/** What a push carries in its `data`. */
export type Pushes = { [N in PushName]: N extends keyof TypedPushes ? TypedPushes[N] : unknown }
