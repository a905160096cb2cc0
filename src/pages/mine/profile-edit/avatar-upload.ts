/*
 * Has a picture checked and, if it passes, uploads it as the avatar. A picture that fails the
 * check is never uploaded. Both outcomes come back in one shape, and the url is empty unless the
 * upload succeeded.
 */
import { checkedTypes } from '@/core/protocol/chat'
import { succeeded } from '@/core/protocol/result'
import { api, checkTextModeration } from '@/wiring'

/** Makes the picture the user's avatar. Rejects without an answer. */
export async function uploadAvatarImage(dataUrl: string): Promise<{ ok: boolean; message: string; url: string }> {
  const { pass, message } = await checkTextModeration(dataUrl, checkedTypes.picture)
  if (!pass) return { ok: false, message: message || '图片含敏感内容', url: '' }
  const reply = await api.callApi('self', 'upload', { uploadFile: dataUrl })
  const ok = succeeded(reply)
  return { ok, message: reply.message, url: ok ? String(reply.data ?? '') : '' }
}
