import { reactive } from 'vue'
import type { SettingName } from '@/core/protocol/settings'

type Values = Partial<Record<SettingName, number>>

/**
 * Settings that change at once and are sent one after another. When the server refuses the newest change, the setting
 * goes back to what the server has.
 */
export function useConfirmedSettings(save: (name: SettingName, value: number) => Promise<boolean>) {
  const shown = reactive<Values>({})
  const confirmed: Values = {}
  const writing = new Set<string>()
  /** When a setting was written last, counted in steps. */
  const written = new Map<string, number>()
  let step = 0

  async function send(name: SettingName): Promise<void> {
    for (;;) {
      const value = shown[name]
      if (value === undefined || value === confirmed[name]) return
      if (await save(name, value)) confirmed[name] = value
      else if (shown[name] === value) shown[name] = confirmed[name]
    }
  }

  return {
    shown,

    /** Takes over what the server says of all that hasn't changed since it was asked. */
    async load(read: () => Promise<Values>): Promise<void> {
      const asked = ++step
      const known = Object.entries(await read()).filter(([name]) => !writing.has(name) && (written.get(name) ?? 0) < asked)
      Object.assign(confirmed, Object.fromEntries(known))
      Object.assign(shown, Object.fromEntries(known))
    },

    async change(name: SettingName, value: number): Promise<void> {
      shown[name] = value
      if (writing.has(name)) return
      writing.add(name)
      await send(name)
      writing.delete(name)
      written.set(name, ++step)
    },
  }
}
