import { proxyRefs, ref } from 'vue'
import { checkedTypes } from '@/core/protocol/chat'
import { toast } from '@/kit/dialogs'
import { readImageAsDataUrl } from '@/kit/files/images'
import { pickImage, type PictureChoice } from '@/utils/pictures/image-source'
import { checkTextModeration } from '@/wiring'

/** Lets the user choose pictures that others may see, as data URLs; he hears why one can't be sent. */
export function useCheckedPictures() {
  /** The service looks at what he has chosen. */
  const checking = ref(false)

  return proxyRefs({
    checking,
    async pick(choice: PictureChoice): Promise<string[]> {
      const passed: string[] = []
      const files = await pickImage(choice)
      checking.value = files.length > 0
      for (const file of files) {
        const picture = await readImageAsDataUrl(file)
        const { pass, message } = picture ? await checkTextModeration(picture, checkedTypes.picture) : { pass: false, message: '图片读取失败' }
        if (pass) passed.push(picture)
        else toast(message || '图片未通过审核')
      }
      checking.value = false
      return passed
    },
  })
}
