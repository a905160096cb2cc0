import { toast } from '@/kit/dialogs'
import { pickImages, readImageAsDataUrl, type ImageSource } from '@/kit/images'
import { checkTextModeration } from '@/wiring'

/** Pictures that the user chose and others may see, as data URLs; he hears why one can't be sent. */
export async function pickCheckedPictures(source: ImageSource, count = 1): Promise<string[]> {
  const passed: string[] = []
  for (const file of await pickImages(count, source)) {
    const picture = await readImageAsDataUrl(file)
    const { pass, message } = picture ? await checkTextModeration(picture, 2) : { pass: false, message: '图片读取失败' }
    if (pass) passed.push(picture)
    else toast(message || '图片未通过审核')
  }
  return passed
}
