import { shallowReactive } from 'vue'
import { toast } from '@/kit/dialogs'
import { pickImages } from '@/kit/images'
import { requestAndroidPermission } from '@/kit/permissions'

export type PictureSource = 'camera' | 'album'

/** The question where a picture shall come from: one at a time. */
export const imageSourceSheet = shallowReactive<{ show: boolean; resolve: ((choice: PictureSource | '') => void) | null }>({ show: false, resolve: null })

export function settleImageSource(choice: PictureSource | ''): void {
  if (!imageSourceSheet.show) return
  const { resolve } = imageSourceSheet
  Object.assign(imageSourceSheet, { show: false, resolve: null })
  resolve?.(choice)
}

function askSource(): Promise<PictureSource | ''> {
  settleImageSource('')
  return new Promise((resolve) => Object.assign(imageSourceSheet, { show: true, resolve }))
}

/** Pictures from the camera or the album; without `source` the user says from where. [] when he doesn't, or may not. */
export async function pickImage({ count = 1, source }: { count?: number; source?: PictureSource } = {}): Promise<File[]> {
  const chosen = source ?? (await askSource())
  if (!chosen) return []
  if ((await requestAndroidPermission([chosen])) === 'denied') {
    toast(`未获得${chosen === 'camera' ? '相机' : '相册'}权限，可在系统设置中开启`)
    return []
  }
  return pickImages(count, chosen === 'camera' ? 'camera' : 'any')
}
