/*
 * Checks that what a user sends outlasts a missing line, a restart and another user's login. A
 * restart is a new Outbox over the same storage, which reads what earlier ones left there. The
 * fake service notes in `arrived` what reaches it, with the `sendid`, rejects while `isThere` is
 * false, and refuses one certain text.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { messageTypes } from '@/core/protocol/chat'
import { files } from '@/kit/files/files'
import { writeItem } from '@/kit/storage'
import { emitLineBack } from '@/utils/line-back'
import { Outbox } from './outbox'

const { text } = messageTypes
const signIn = (uid: number | '') => writeItem('userinfo', { uid })
const contents = (outbox: Outbox) => outbox.list.map(({ content }) => content)

let isThere = true
const arrived: string[] = []
/** Each run of the app has its own. */
const start = () => new Outbox(async ({ chat, content, sendid }) => {
  if (!isThere) throw new Error('request timeout')
  arrived.push(`${chat}: ${content} ${sendid}`)
  return { fault: content === '坏' ? '内容含敏感信息' : '', message: null }
})

beforeEach(() => {
  signIn(7)
  isThere = true
  arrived.length = 0
})

it('sends after a restart what waited for the line, each in its order and under its own name, when its user is back', async () => {
  isThere = false
  const before = start()
  // Not awaited: each promise settles only once the service has answered, and now it can't.
  for (const content of ['一', '坏', '二']) void before.send('user 5', content, text)
  await vi.waitFor(() => expect(contents(before)).toEqual(['一', '坏', '二']))
  const names = before.list.map(({ sendid }) => sendid)

  signIn(8)
  isThere = true
  const after = start()
  // User 8 has nothing in the list, so there is no chat to carry on, and the messages of user 7
  // stay where they are.
  after.sendAll()
  emitLineBack()
  await vi.waitFor(() => expect(contents(after)).toEqual([]))
  expect(arrived).toEqual([])

  signIn(7)
  after.sendAll()
  // The second call must not send anything twice: `arrived` below holds each message once, under
  // the name it had before the restart.
  after.sendAll()
  await vi.waitFor(() => expect(after.list.map(({ content, fault }) => content + fault)).toEqual(['坏内容含敏感信息']))
  expect(arrived).toEqual(['一', '坏', '二'].map((content, index) => `user 5: ${content} ${names[index]}`))
  expect(contents(start())).toEqual(['坏'])
})

it('keeps a picture that can’t be read at one start for the next', async () => {
  const message = { id: 1, sendid: 'a', uid: '7', chat: 'user 5', to: {}, content: '', type: messageTypes.picture, addtime: 1, fault: '' }
  writeItem('__velk_outbox__:a', message)
  // The first read fails, which takes the message off that Outbox's list but not out of storage.
  // The next start gets an address whose content is "jpeg".
  const address = vi.spyOn(files, 'address').mockRejectedValueOnce(new Error('the file is in use')).mockResolvedValue('data:text/plain,jpeg')
  const outbox = start()
  outbox.sendAll()
  await vi.waitFor(() => expect(outbox.list.some(({ sendid }) => sendid === 'a')).toBe(false))
  expect(arrived).toEqual([])
  start().sendAll()
  await vi.waitFor(() => expect(arrived).toEqual(['user 5: jpeg a']))
  address.mockRestore()
})

it('tells whether the service has taken it', async () => {
  const outbox = start()
  expect(await Promise.all([outbox.send('lesson 1', '好', text), outbox.send('user 9', '坏', text)])).toEqual([true, false])
})
