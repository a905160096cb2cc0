import { randomBytes } from 'node:crypto'
import { existsSync } from 'node:fs'
import { availableParallelism, totalmem } from 'node:os'
import path from 'node:path'

/** What a provider gave the app to sign in with. */
export interface AppKey {
  id: string
  secret: string
}

/** Without its keys a provider counts as not configured. */
export interface ProviderSettings {
  weixin: AppKey
  /** WeChat has another key for web pages: scans need it. */
  weixinWeb: AppKey
  qq: AppKey
  /** The id alone: Apple signs what it says. */
  apple: Pick<AppKey, 'id'>
  huawei: AppKey
  weixinApi: string
  /** Where WeChat shows its codes to scan. */
  weixinPages: string
  qqApi: string
  appleApi: string
  huaweiApi: string
}

export interface Settings {
  host: string
  /** 0 takes any free port. */
  port: number
  /** Stands in every address that is given out; '' = the host that the request named. */
  publicUrl: string
  /** "host:port,host:port"; '' = the host that the request named. */
  lines: string
  dataDir: string
  /** The folder of a built app that is served at "/"; '' = none. */
  appDist: string
  /** The same values as the app's build settings. */
  appKey: string
  signSalt: string
  signToken: string
  /** Signs what the ad platform reports; '' = no rewards for videos. */
  adKey: string
  /** The place for videos that reward, as the ad platform calls it; '' = there are none. */
  adUnit: string
  /** 1: the service's own cashier takes payments also where others reach it. */
  cashier: 0 | 1
  /** Signs what the cashier reports. */
  cashierKey: string
  /** Signs the receipts of the store that sells balance; '' = none is believed. */
  storeKey: string
  /** Whoever has paid is invited to this group: a picture of its code, and whose it is; '' = there is none. */
  supportCode: string
  supportName: string
  /** A program that analyses faster than the embedded engine, speaks UCI and plays xiangqi; '' = none. */
  engine: string
  /** How many engines may think at once. */
  engineWorkers: number
  /** Milliseconds that reading a photo may take. The app waits 15 seconds for an answer. */
  photoTime: number
  /** Milliseconds until a connection is cut off that brings no request. */
  longestSilence: number
  /** Gigabytes that the tables of solved endings may take; below 3.1 the largest are left to the engines, with 0 all. */
  endingSpace: number
  /** The library takes in about so many of the games that the service comes with. */
  libraryGames: number
  /** Seconds that somebody searches for an opponent before a bot plays. */
  botAfter: number
  /** 1: games against the computer are judged here too, and count in its rankings. */
  referee: 0 | 1
  /** What an empty database starts with. */
  seed: 'demo' | 'none'
  /** Opens the helpers under "/dev/" to this machine. */
  dev: boolean
  providers: ProviderSettings
  /**
   * A file with the newest version of the app as JSON, read at each check; without one there is nothing to update. Apps
   * take new code only with its signature in `wgtSign`: `openssl dgst -sha256 -sign KEY PACKAGE | base64 -w0`.
   */
  updateFile: string
}

type Environment = Readonly<Record<string, string | undefined>>

/** An engine keeps a processor busy and takes about 200 MB. */
const usualEngines = Math.max(1, Math.min(8, availableParallelism(), Math.round(totalmem() / 2 ** 30)))

export function readSettings(env: Environment): Settings {
  const port = Number(env.PORT ?? 8787)
  if (!Number.isInteger(port) || port < 0 || port > 65535) throw new Error(`PORT must be a number from 0 to 65535, not "${env.PORT}"`)
  const engineWorkers = Number(env.ENGINE_WORKERS || usualEngines)
  const botAfter = Number(env.BOT_AFTER || 8)
  if (!(botAfter >= 0)) throw new Error(`BOT_AFTER must be a number of seconds, not "${env.BOT_AFTER}"`)
  if (!Number.isInteger(engineWorkers) || engineWorkers < 1) throw new Error(`ENGINE_WORKERS must be a number from 1, not "${env.ENGINE_WORKERS}"`)
  const endingSpace = Number(env.ENDING_SPACE || 4)
  if (!(endingSpace >= 0)) throw new Error(`ENDING_SPACE must be a number of gigabytes, not "${env.ENDING_SPACE}"`)
  const libraryGames = Number(env.LIBRARY_GAMES || 1_000_000)
  if (!(libraryGames >= 1)) throw new Error(`LIBRARY_GAMES must be a number from 1, not "${env.LIBRARY_GAMES}"`)
  const dataDir = path.resolve(env.DATA_DIR || path.join(import.meta.dirname, '.data'))
  return {
    host: env.HOST || '127.0.0.1',
    port,
    publicUrl: (env.PUBLIC_URL ?? '').replace(/\/+$/, ''),
    lines: env.LINES ?? '',
    dataDir,
    appDist: env.APP_DIST ? path.resolve(env.APP_DIST) : '',
    appKey: env.APP_KEY || 'abcdefghijklmn',
    signSalt: env.SIGN_SALT || 'saltsaltsalt123',
    signToken: env.SIGN_TOKEN ?? '',
    adKey: env.AD_KEY ?? '',
    adUnit: env.AD_UNIT ?? '',
    cashier: env.CASHIER === '1' ? 1 : 0,
    cashierKey: env.CASHIER_KEY || randomBytes(32).toString('hex'),
    storeKey: env.STORE_KEY ?? '',
    supportCode: env.SUPPORT_CODE ?? '',
    supportName: env.SUPPORT_NAME || '客服',
    engine: env.ENGINE || findProgram('fairy-stockfish', env.PATH),
    engineWorkers,
    photoTime: 12_000,
    longestSilence: 10_000,
    endingSpace,
    libraryGames,
    botAfter,
    referee: env.MM_REFEREE === '0' ? 0 : 1,
    seed: env.SEED === 'none' ? 'none' : 'demo',
    dev: env.DEV === '1',
    providers: readProviders(env),
    updateFile: path.resolve(env.UPDATE_FILE || path.join(dataDir, 'update.json')),
  }
}

/** Debian keeps engines with its games, which root's PATH leaves out; no PATH means no programs. */
function findProgram(name: string, folders: string | undefined): string {
  const files = folders ? [...folders.split(path.delimiter), '/usr/games'].map((folder) => path.join(folder, name)) : []
  return files.find((file) => existsSync(file)) ?? ''
}

function readProviders(env: Environment): ProviderSettings {
  const key = (id?: string, secret?: string): AppKey => ({ id: id ?? '', secret: secret ?? '' })
  return {
    weixin: key(env.WECHAT_APP_ID, env.WECHAT_APP_SECRET),
    weixinWeb: key(env.WECHAT_WEB_APP_ID, env.WECHAT_WEB_APP_SECRET),
    qq: key(env.QQ_APP_ID, env.QQ_APP_KEY),
    apple: key(env.APPLE_APP_ID),
    huawei: key(env.HUAWEI_APP_ID, env.HUAWEI_APP_SECRET),
    weixinApi: env.WECHAT_API_URL || 'https://api.weixin.qq.com',
    weixinPages: env.WECHAT_OPEN_URL || 'https://open.weixin.qq.com',
    qqApi: env.QQ_API_URL || 'https://graph.qq.com',
    appleApi: env.APPLE_API_URL || 'https://appleid.apple.com',
    huaweiApi: env.HUAWEI_API_URL || 'https://oauth-login.cloud.huawei.com',
  }
}
