import type { SelfSettings, SettingName } from '@/core/protocol/settings'
import type { Side } from '@/rules/board'

/** "yk" is a guest; the others are named after what proves who they are. */
export type AccountKind = 'yk' | 'mobile' | 'weixin' | 'qq' | 'apple' | 'huawei'

export interface Account {
  uid: number
  kind: AccountKind
  nickname: string
  mobile?: string
  bot: 0 | 1
  /** Unix seconds, as every time that is kept. */
  seen_at: number
  closed_at?: number
  avatar: string
  gender: 0 | 1 | 2
  province: string
  city: string
  settings: Partial<SelfSettings>
  /** Missing until he has proven it; of the number of his card some digits stay. */
  realname?: string
  idcard?: string
  /** Conduct in rated play. */
  credit: number
  /** The highest level of the computer that stands open, from 1. */
  stage: number
  /** The colours with which that level was won. */
  stageWins?: Partial<Record<Side, boolean>>
}

export const defaultSettings: Readonly<SelfSettings> = {
  yinshen: 0,
  fan_chat: 0,
  show_lesson: 1,
  show_chess: 1,
  sound: 1,
  message: 1,
  ai: 0,
  wifi_play: 1,
  wifi_download: 1,
  play_over: 0,
  lesson_notice: 1,
  system_notice: 1,
}

/** What a switch may be set to at most; `play_over` has three choices. */
export function highestSetting(name: SettingName): number {
  return name === 'play_over' ? 2 : 1
}

export function isSettingName(name: unknown): name is SettingName {
  return typeof name === 'string' && Object.hasOwn(defaultSettings, name)
}

export const closedName = '已注销用户'

/** A closed account keeps its games, and nothing that tells whose it was. */
export function closedAccount({ uid, kind, credit, stage }: Account, now: number): Account {
  return { ...newAccount(uid, now), kind, credit, stage, nickname: closedName, avatar: '/media/gen/avatar/0.png', closed_at: now }
}

export function newAccount(uid: number, now: number, facts: Partial<Account> = {}): Account {
  return {
    uid, kind: 'yk', nickname: `棋友${uid}`, bot: 0, seen_at: now, avatar: `/media/gen/avatar/${uid}.png`, gender: 0, province: '',
    city: '', settings: {}, credit: 100, stage: 1, ...facts,
  }
}
