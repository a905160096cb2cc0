import { Preferences } from '@capacitor/preferences'

/** Gone from a web view that the system has emptied, as it does when a phone is full or the app hasn't run for long. */
const mark = 'kit:kept'

/** Brings back what the web view has lost. */
export async function restoreItems(): Promise<void> {
  if (localStorage.getItem(mark)) return
  const { keys } = await Preferences.keys()
  await Promise.all(keys.map(async (key) => {
    const { value } = await Preferences.get({ key })
    if (value !== null) localStorage.setItem(key, value)
  }))
  localStorage.setItem(mark, '1')
}

/** The phone has it a second time. Null: forgotten. */
export async function keepItem(key: string, text: string | null): Promise<void> {
  if (text === null) await Preferences.remove({ key })
  else await Preferences.set({ key, value: text })
}
