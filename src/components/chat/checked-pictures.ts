import { toast } from '@/kit/dialogs'
import { readImageAsDataUrl } from '@/kit/images'
import { pickImage, type PictureChoice } from '@/utils/image-source'
import { checkTextModeration } from '@/wiring'

/** Pictures that the user chose and others may see, as data URLs; he hears why one can't be sent. */
export async function pickCheckedPictures(choice: PictureChoice): Promise<string[]> {
  const passed: string[] = []
  for (const file of await pickImage(choice)) {
    const picture = await readImageAsDataUrl(file)
    const { pass, message } = picture ? await checkTextModeration(picture, 2) : { pass: false, message: '图片读取失败' }
    if (pass) passed.push(picture)
    else toast(message || '图片未通过审核')
  }
  return passed
}
