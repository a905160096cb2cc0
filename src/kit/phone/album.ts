import { Media } from '@capacitor-community/media'
import { appDisplayName } from '@/core/product'
import { readAsDataUrl } from '@/kit/files/images'
import { device } from '../device'

export async function saveToAlbum(picture: Blob): Promise<void> {
  const path = await readAsDataUrl(picture)
  await Media.savePhoto(device.platform === 'android' ? { path, albumIdentifier: await ownAlbum() } : { path })
}

/** Android shows the pictures of a folder that belongs to the app: it needs no permission for it. */
async function ownAlbum(): Promise<string> {
  // Fails when it is there already.
  await Media.createAlbum({ name: appDisplayName }).catch(() => undefined)
  return `${(await Media.getAlbumsPath()).path}/${appDisplayName}`
}
