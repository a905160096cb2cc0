import { toast } from '@/kit/dialogs'
import { pickImages, type ImageSource } from '@/kit/files/images'
import { requestAndroidPermission } from '@/kit/permissions'
import { chooseAction } from '@/utils/action-sheet'

const sources = [['camera', '拍摄'], ['album', '从相册选择']] as const

async function askSource(): Promise<ImageSource | undefined> {
  const chosen = await chooseAction('选择图片来源', sources.map(([, name]) => name))
  return sources[chosen]?.[0]
}

export interface PictureChoice {
  count?: number
  source?: ImageSource
}

/** Pictures from the camera or the album; without `source` the user says from where. [] when he doesn't, or may not. */
export async function pickImage({ count = 1, source }: PictureChoice = {}): Promise<File[]> {
  const chosen = source ?? (await askSource())
  if (!chosen) return []
  if ((await requestAndroidPermission([chosen])) === 'denied') {
    toast(`未获得${chosen === 'camera' ? '相机' : '相册'}权限，可在系统设置中开启`)
    return []
  }
  return pickImages(count, chosen)
}
