import { stored } from '@/utils/stored'

const debugSwitch = stored('__VELK_NET_DEBUG__', { read: (value) => value === '1' })
let enabled: boolean | null = null

/** Written only where the device was told to, before the start: `__VELK_NET_DEBUG__` holds "1". */
export function netLog(text: string, detail: unknown = ''): void {
  enabled ??= debugSwitch.read()
  if (enabled) console.log(`[net] ${text}`, detail)
}

export function errorText(error: unknown): string {
  return error instanceof Error ? error.message : String(error ?? '')
}
