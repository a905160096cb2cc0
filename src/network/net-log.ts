import { readItem } from '@/kit/storage'

let enabled: boolean | null = null

/** Written only where the device was told to, before the start: `__VELK_NET_DEBUG__` holds "1". */
export function netLog(text: string, detail: unknown = ''): void {
  enabled ??= readItem('__VELK_NET_DEBUG__') === '1'
  if (enabled) console.log(`[net] ${text}`, detail)
}

export function errorText(error: unknown): string {
  return error instanceof Error ? error.message : String(error ?? '')
}
