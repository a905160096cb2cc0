/*
 * Runs the real share sheet with fake dependencies and mocked toast, pages and clipboard. Answers
 * about the share info are held back until a test gives them, so it can close or reopen the sheet
 * in between. Cards and notes that were accepted land in one list, which shows both what was sent
 * and in which order.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { copyText } from '@/kit/clipboard'
import { toast } from '@/kit/dialogs'
import { writeStoredUserinfo } from '@/utils/session'
import type { ChatSent } from '../chat/chat-session'
import type { ShownShare } from './share-info'
import { createShareSheet, type ShareSheet } from './share-sheet'

vi.mock('@/kit/dialogs', () => ({ toast: vi.fn() }))
vi.mock('@/kit/pages', () => ({ getPages: () => [] }))
vi.mock('@/kit/clipboard', () => ({ copyText: vi.fn(() => Promise.resolve(true)) }))

const info = (title: string, link = 'https://site.example/s/chess/5'): ShownShare => ({ title, desc: '', link, image: '/a.png' })
/**
 * One resolver for each request, in the order of asking; a test settles them by index, in any
 * order it likes.
 */
const answers: ((info: ShownShare | null) => void)[] = []
/** What was sent to whom; a text here is refused. */
const sent: string[] = []
const refusals: Record<string, string> = {}
const checkTextModeration = vi.fn()
let sheet: ShareSheet

beforeEach(() => {
  vi.clearAllMocks()
  // Emptied in place, because the fake dependencies write to these same arrays.
  answers.length = sent.length = 0
  for (const key of Object.keys(refusals)) delete refusals[key]
  writeStoredUserinfo({ uid: 1001, originuid: 'x', usertype: 'mobile', userexpire: 9e9 })
  checkTextModeration.mockResolvedValue({ pass: true, message: '' })
  sheet = createShareSheet({
    requireLogin: () => true,
    fetchShareInfo: () => new Promise((resolve) => answers.push(resolve)),
    loadFriends: () => Promise.resolve([{ uid: '1002', nickname: '飞霜', avatar: '', online: true }]),
    checkTextModeration,
    chatWith: (uid) => ({
      async send(content, type = 1): Promise<ChatSent> {
        const message = refusals[uid] ?? ''
        // Type 10 is the serialized card, of which the title is enough; a note comes with the
        // default type and is kept as it is.
        if (!message) sent.push(`${uid} ${type === 10 ? JSON.parse(content).title : content}`)
        return { ok: !message, message: null, envelope: { errno: message ? 40000 : 0, message, data: null } }
      },
    }),
    track: vi.fn(),
  })
})
const said = () => vi.mocked(toast).mock.calls.map(([text]) => text)

it('sends a card with its note to several friends, or nothing at all', async () => {
  sheet.shareWithFallback({ type: 'chess', chessid: 5 }, {}, { card: { title: '妙手' } })
  for (const uid of ['1002', '1003', '1002', '1004', '1004']) sheet.toggleFriend(uid)
  // 1002 and 1004 were tapped twice and are out again, which leaves 1003.
  expect(sheet.state.selected).toEqual(['1003'])
  checkTextModeration.mockResolvedValue({ pass: false, message: '内容含敏感信息' })
  // The refused note holds back the card as well, and the sheet stays open so that the note can be
  // changed.
  expect(await sheet.sendShareCardToFriends(['1002'], '坏话')).toBe(false)
  expect([sent, said(), sheet.state.show]).toEqual([[], ['内容含敏感信息'], true])

  checkTextModeration.mockResolvedValue({ pass: true, message: '' })
  Object.assign(refusals, { 1003: '对方拒收您的私信', 1004: '没有这个用户' })
  // Trimming, removing the duplicate and dropping the empty uid leave three friends. 1002 gets
  // card and note, the other two refuse, so the toast has the first reason and the count 2, and
  // one success is enough for true.
  expect(await sheet.sendShareCardToFriends(['1002', ' 1003', '1004', '1002', ''], ' 看看 ')).toBe(true)
  expect([sent, said().at(-1), sheet.state.show]).toEqual([['1002 妙手', '1002 看看'], '对方拒收您的私信（等 2 人）', false])
})

it('shows what belongs to its last opening', async () => {
  sheet.openShareSheet({ type: 'lesson', lessonid: 1 })
  sheet.openShareSheet({ type: 'chess', chessid: 5 })
  // The newer request is answered first; the older answer comes late and must not replace its
  // card.
  answers[1]?.(info('新的'))
  answers[0]?.(info('旧的'))
  await expect.poll(() => sheet.state).toMatchObject({ card: { kind: 'chess', id: '5', title: '新的' }, friends: [{ uid: '1002' }] })
})

it('waits for the address, and copies nothing for a sheet that was closed', async () => {
  sheet.openShareSheet({ type: 'index_vsko' })
  // Not awaited yet: the choice hangs on the open request while the sheet is closed.
  const abandoned = sheet.chooseShareChannel('copy')
  sheet.closeShareSheet()
  answers[0]?.(info('应用'))
  await abandoned
  expect(copyText).not.toHaveBeenCalled()

  sheet.openShareSheet({ type: 'index_vsko' })
  const choice = sheet.chooseShareChannel('wx-session')
  expect(sheet.state.choosing).toBe('wx-session')
  // Index 1, since the abandoned opening above used up 0.
  answers[1]?.(info('应用'))
  await choice
  expect(copyText).toHaveBeenCalledExactlyOnceWith('https://site.example/s/chess/5')
  expect(sheet.state).toMatchObject({ show: false, overlay: 'qr', choosing: '' })

  sheet.openShareSheet({ type: 'index_vsko' })
  // With null there is no link, so the choice fails and the sheet stays for another channel.
  answers[2]?.(null)
  await sheet.chooseShareChannel('copy')
  expect([said().at(-1), sheet.state.show]).toEqual(['分享链接暂不可用', true])
})
