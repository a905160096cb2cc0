import path from 'node:path'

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
  /** What an empty database starts with. */
  seed: 'demo' | 'none'
  /** Opens the helpers under "/dev/" to this machine. */
  dev: boolean
}

type Environment = Readonly<Record<string, string | undefined>>

export function readSettings(env: Environment): Settings {
  const port = Number(env.PORT ?? 8787)
  if (!Number.isInteger(port) || port < 0 || port > 65535) throw new Error(`PORT must be a number from 0 to 65535, not "${env.PORT}"`)
  return {
    host: env.HOST || '127.0.0.1',
    port,
    publicUrl: (env.PUBLIC_URL ?? '').replace(/\/+$/, ''),
    lines: env.LINES ?? '',
    dataDir: path.resolve(env.DATA_DIR || path.join(import.meta.dirname, '.data')),
    appDist: env.APP_DIST ? path.resolve(env.APP_DIST) : '',
    appKey: env.APP_KEY || 'abcdefghijklmn',
    signSalt: env.SIGN_SALT || 'saltsaltsalt123',
    signToken: env.SIGN_TOKEN ?? '',
    seed: env.SEED === 'none' ? 'none' : 'demo',
    dev: env.DEV === '1',
  }
}
