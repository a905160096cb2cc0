import { device } from '@/kit/device'
import { request } from '@/kit/http'
import { session } from '@/kit/storage'
import { restartApp } from '@/kit/updates'

const staleChunkPattern =
  /Failed to fetch dynamically imported module|Importing a module script failed|error loading dynamically imported module|Unable to preload CSS/i
const staleChunkReloadKey = 'velk_stale_chunk_reload_at'
const restMs = 600_000
const delayMs = 300

/** A page whose script is gone belongs to an older build: a reload brings the new one. Whether there will be one. */
export function reloadOnStaleChunk(message: string): boolean {
  const memory = session
  if (device.runtime !== 'web' || !memory || !staleChunkPattern.test(message)) return false
  try {
    if (Date.now() - Number(memory.getItem(staleChunkReloadKey)) < restMs) return false
    memory.setItem(staleChunkReloadKey, String(Date.now()))
  } catch {
    return false
  }
  setTimeout(() => void reloadWhenServed(memory), delayMs)
  return true
}

/** Also where whoever wanted a part of the app tells the user himself that it didn't come. */
export function followStaleChunks(): void {
  window.addEventListener('vite:preloadError', ({ payload }) => void reloadOnStaleChunk(payload.message))
}

/** Without its server a reload would end the app that is still there. */
async function reloadWhenServed(memory: Storage): Promise<void> {
  const reply = await request('').catch(() => null)
  if (reply?.status === 200) restartApp()
  else memory.removeItem(staleChunkReloadKey)
}
