/*
 * Takes feedback with up to three pictures from logged-in people and shows them what they wrote,
 * with the answer once there is one. Input is checked before anything is stored, and `Feedback`
 * itself keeps the limit for a day.
 */
import { record } from '@/core/json'
import type { FeedbackPicture } from '@/core/protocol/reports'
import { readPicture } from '../common/picture'
import { badRequest } from '../core/refusal'
import type { Operations, Service } from '../service'
import { needed, oneOf, page, text } from '../wire/input'
import { socketOps } from '../wire/registry'

const psize = 20
const longestContent = 2000
const mostImages = 3

export function feedbackOperations({ attempts, feedback, uploads }: Service): Operations {
  return {
    socket: socketOps({
      'ws.wsHandler.feedback': {
        who: 'user',
        fills: () => true,
        mostAnHour: 10,
        run({ uid }, body) {
          const { images = [] } = body
          if (!Array.isArray(images) || images.length > mostImages) throw badRequest(`最多 ${mostImages} 张图片`)
          const category = oneOf(body.category, ['suggest', 'want'])
          const content = needed(body.content, longestContent)
          // Every picture is read before the first is stored, so a single bad one refuses the
          // whole feedback.
          const pictures = images.map((image) => readPicture(record<FeedbackPicture>(image).content))
          // An app that missed the answer sends the same `attempt` again. Storing the pictures
          // inside as well keeps a repeat from leaving second copies.
          attempts.once(uid, body.attempt, () => {
            feedback.add({ uid, category, content, images: pictures.map((picture) => uploads.add(picture)), contact: text(body.contact, 100) })
            return ''
          })
          return null
        },
      },
      'ws.wsHandler.getFeedback': {
        who: 'user',
        run: ({ uid }, body) => feedback.page(uid, page(body, psize)).map(({ content, at, reply }) => ({ content, addtime: at, ...(reply && { reply }) })),
      },
    }),
    gifts: { feedbackReply: (uid, value) => feedback.answer(uid, needed(value, 500)) },
  }
}

export function seedFeedback({ feedback }: Service): void {
  const row = { uid: 1001, category: 'suggest', images: [], contact: '' }
  // The reply comes with the row, because `answer` reaches only the newest, which is the next one.
  feedback.add({ ...row, content: '希望人机对战可以自己选先后手。', reply: '感谢建议，开局前点选红方或黑方即可。' })
  feedback.add({ ...row, content: '棋盘再大一点就好了。' })
}
