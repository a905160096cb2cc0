import { isPlainObject, parseJsonText } from '@/core/json'
import { isKept, itemKeys, readItem, removeItem, writeItem } from '@/kit/storage'

/** A cache may go at any time; a user's value is kept apart for each account and never shown to another one. */
export type StoredOwner = 'cache' | 'user' | 'device'

/** Every key that the app stores, and whose the value is. "*" stands for an id. */
const owners = {
  userinfo: 'device',
  velk_guest_hint: 'device',
  velk_guest_bind_prompt_at: 'device',
  velk_guest_has_played: 'device',
  velk_legacy_switch_prompt_at: 'device',
  velk_phone_bind_hint_login: 'device',
  velk_phone_bind_hint_pay: 'device',
  velk_device_uuid: 'device',
  velk_did: 'device',
  velk_inviter: 'device',
  velk_fg: 'device',
  wssRuntimeConfig: 'device',
  migrateRuntimeConfig: 'device',
  wsBackgroundPolicy: 'device',
  __VELK_NET_DEBUG__: 'device',
  __velk_track_queue: 'device',
  __velk_settings__: 'user',
  'vip:remindOff': 'device',
  'vip:lastValidity:*': 'device',
  'vip:remindDay:*': 'device',
  'vip:remind:*': 'device',
  'purchase:lastGate': 'device',
  teacher_entry_enabled_v1: 'device',
  copper_pendant_show_v1: 'device',
  copper_pendant_pos_v1: 'device',
  __velk_foulTrace__: 'device',
  __room_finished: 'device',
  velk_pending_wgt: 'device',
  velk_apk_cache: 'device',
  velk_gray_bucket: 'device',
  __forced_update_gate__: 'device',
  'rate-app:state': 'device',
  'rate-app:streak': 'device',
  ratedRoomFlag: 'device',
  ruleHide: 'device',
  ruleAIHide: 'device',
  fen_collect_to_last_catid: 'device',
  chess_collect_to_last_catid: 'device',
  historySearch_ludoria: 'device',
  lessonSearchHistory: 'device',
  guankaAutoEnter: 'user',
  aiLevelIndex: 'user',
  analyseImportSource: 'device',
  analyseSettingsAutoShown: 'device',
  analyseSettingsDontShow: 'device',
  analyseStartDepth: 'user',
  analyseStartLevelIndex: 'user',
  'lesson:studypending': 'user',
  'velk_typed:*': 'user',
  // Named after their users, whose login may have ended when they are written.
  '__velk_aiHistory__*': 'device',
  '__velk_keptAnalysis__*': 'device',
  // They name their users themselves.
  '__velk_kept__:*': 'device',
  '__velk_outbox__:*': 'device',
  'lesson:playpos': 'device',
  'lesson:downloads': 'device',
  'record:exportBatchDay:*': 'device',
  '__velk_endgameProgress__*': 'device',
  '__velk_endingCatalogProgress__*': 'device',
  velk_sent_code: 'cache',
  'velk_bar:*': 'cache',
  __velk_endgameSeriesNames__: 'cache',
  aiEditFenResult: 'cache',
  __velk_commonData__: 'cache',
  '__swr__:*': 'cache',
  '__analyse_cache_v1__*': 'cache',
  '__analyse_cache_v2__*': 'cache',
  __analyse_cache_ids__: 'cache',
  analyseHandoff: 'cache',
  reportHandoff: 'cache',
  guideHandoff: 'cache',
  openingTreeHandoff: 'cache',
} as const satisfies Record<string, StoredOwner>

export interface StoredForm<T> {
  /** Makes a value of whatever is stored, also of nothing: something broken gives the default. */
  read(stored: unknown): T
  /** What is written in place of the value itself. */
  write?(value: T): unknown
}

export interface StoredValue<T> {
  read(): T
  /** False: there is nothing to be written. */
  write(value: T): boolean
  /** False: the device is full or blocked, and the value goes when the app ends. */
  kept(): boolean
  remove(): void
  /** Reads it for the last time. */
  take(): T
}

type KeysOf<Entry> = Entry extends `${infer Start}*` ? `${Start}${string}` : Entry

export function storedValues<Owners extends Record<string, StoredOwner>>(table: Owners) {
  const entries = Object.entries(table)

  function ownerOf(key: string): StoredOwner | undefined {
    return entries.find(([name]) => (name.endsWith('*') ? key.startsWith(name.slice(0, -1)) : name === key))?.[1]
  }

  return {
    stored<T>(key: KeysOf<keyof Owners> & string, { read, write }: StoredForm<T>): StoredValue<T> {
      const place = () => {
        const uid = ownerOf(key) === 'user' ? currentUid() : ''
        return uid ? `${key}:${uid}` : key
      }
      const value: StoredValue<T> = {
        read: () => read(readItem(place())),
        write: (next) => writeItem(place(), write ? write(next) : next),
        kept: () => isKept(place()),
        remove: () => removeItem(place()),
        take() {
          const last = value.read()
          value.remove()
          return last
        },
      }
      return value
    },

    /** What can be fetched or worked out again. */
    isCache: (key: string) => ownerOf(key) === 'cache',

    clearCaches(): void {
      for (const key of itemKeys()) if (ownerOf(key) === 'cache') removeItem(key)
    },
  }
}

export const { stored, isCache, clearCaches } = storedValues(owners)

/** The stored user's id as text, "" without a login. */
export function currentUid(): string {
  const user = parseJsonText(readItem('userinfo'))
  return isPlainObject(user) ? String(user.uid ?? '') : ''
}
