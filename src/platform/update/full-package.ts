import { parseJsonText, record, textOf } from '@/core/json'
import type { Plugins } from '@/kit/native'
import { stored } from '@/utils/stored'

interface FullPackage {
  version: string
  path: string
}

/** The newest shell, when it has been fetched. The system's installer checks who made it. */
const cached = stored('velk_apk_cache', {
  read(value): FullPackage | null {
    const { version, path } = record<FullPackage>(parseJsonText(value))
    return version && path ? { version: textOf(version), path: textOf(path) } : null
  },
  write: JSON.stringify,
})

/** "" when this version isn't here; another one goes. */
export async function cachedFullPackage(updates: Plugins['Updates'], version: string): Promise<string> {
  const known = cached.read()
  if (known?.version === version && (await updates.exists(known.path).catch(() => false))) return known.path
  await discard(updates)
  return ''
}

/** "" for whatever went wrong. */
export async function downloadFullPackage(updates: Plugins['Updates'], url: string, version: string): Promise<string> {
  const path = await updates.download(url).catch(() => '')
  if (!path) return ''
  await discard(updates)
  cached.write({ version, path })
  return path
}

async function discard(updates: Plugins['Updates']): Promise<void> {
  const old = cached.read()
  cached.remove()
  if (old) await updates.remove(old.path).catch(() => undefined)
}
