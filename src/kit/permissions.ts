import { shallowRef } from 'vue'
import { systemClock } from '@/core/clock'
import { withLimit } from '@/core/late'
import { device } from './device'
import { native } from './native'

export type PermissionKind = 'camera' | 'album' | 'storage-write'

declare module './native' {
  interface Plugins {
    /** Android's runtime permissions, by their full names. */
    Permissions: {
      isGranted(permission: string): Promise<boolean>
      /** False when any of them was refused. */
      request(permissions: string[]): Promise<boolean>
    }
  }
}

const explanations: Readonly<Record<PermissionKind, string>> = {
  camera: '相机权限：用于拍摄头像、拍照识谱、拍照上传反馈与帖子图片。',
  album: '相册 / 存储权限：用于从相册选取图片，上传头像、反馈与帖子图片。',
  'storage-write': '存储权限：用于把二维码、截图保存到系统相册。',
}

/** Why the system is asking; null while it isn't. */
export const permissionNotice = shallowRef<readonly string[] | null>(null)

/** By the main number of the system's version, from 5; whatever follows counts on from the last. */
const apiLevels = [21, 23, 24, 26, 28, 29, 30, 31, 33, 34]

export function androidApiLevel(version: string): number {
  const major = Number.parseInt(version, 10)
  if (!(major > 0)) return 0
  if (major < 5) return 19
  return apiLevels[major - 5] ?? major + 20
}

export function androidPermissionsFor(kinds: readonly PermissionKind[], apiLevel: number): string[] {
  const names: Record<PermissionKind, string> = {
    camera: 'CAMERA',
    album: apiLevel >= 33 ? 'READ_MEDIA_IMAGES' : 'READ_EXTERNAL_STORAGE',
    'storage-write': apiLevel > 0 && apiLevel < 29 ? 'WRITE_EXTERNAL_STORAGE' : '',
  }
  return [...new Set(kinds.map((kind) => names[kind]).filter(Boolean))].map((name) => `android.permission.${name}`)
}

const longestQuestion = 90_000

/** Only Android asks here; who never answers its question may go on and see. */
export async function requestAndroidPermission(kinds: readonly PermissionKind[]): Promise<'skipped' | 'granted' | 'denied'> {
  if (device.platform !== 'android') return 'skipped'
  const plugin = native('Permissions')
  if (!plugin) return 'granted'
  const apiLevel = androidApiLevel(device.osVersion)
  const missing: PermissionKind[] = []
  for (const kind of new Set(kinds)) {
    const [name] = androidPermissionsFor([kind], apiLevel)
    if (name && !(await plugin.isGranted(name).catch(() => false))) missing.push(kind)
  }
  if (missing.length === 0) return 'granted'
  permissionNotice.value = missing.map((kind) => explanations[kind])
  const answer = plugin.request(androidPermissionsFor(missing, apiLevel)).catch(() => false)
  const isGranted = await withLimit(answer, longestQuestion, systemClock, () => new Error('no answer')).catch(() => true)
  permissionNotice.value = null
  return isGranted ? 'granted' : 'denied'
}
