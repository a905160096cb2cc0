/*
 * Drives the collection routes through two clients of one started service and reads the outcome
 * back through the listing routes. The helpers ask as `user` unless they are given another client;
 * `other` tries to change what isn't his, and owns the records of the last test. The service and
 * its data live through the whole run, so the order of the tests matters: the second leaves one
 * position in folder 0, and the quota test counts on it.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { CollectedPosition, CollectFolder, CollectQuota, PositionTag } from '@/core/protocol/collections'
import { errnoCollectLimit } from '@/core/protocol/errno'
import type { RecordRow, SavedRecord } from '@/core/protocol/records'
import { formatFenBoard, parseFenBoard } from '@/rules/fen'
import { startFen } from '@/rules/position'
import type { Client } from '../testing/client'
import { startService, type TestService } from '../testing/start'

let service: TestService
let user: Client
let other: Client
beforeAll(async () => {
  service = await startService()
  user = service.client()
  other = service.client()
  await user.enterAs(1004)
  await other.enterAs(1003)
})
afterAll(() => service.close())

const ask = async <T = null>(route: string, body: object, client = user) => client.request<T>(`ws.wsHandler.${route}`, body)
const collect = (body: object, client = user) => ask('updateCollect', { collectType: 'add', catid: 0, ...body }, client)
const folders = async (ctype?: 2) => (await ask<CollectFolder[]>('dealCat', { type: 'getList', ctype })).data
const positions = async (filter: object) => (await ask<CollectedPosition[]>('getCollects', { type: 'fen', page: 1, psize: 8, ...filter })).data
const tags = async () => (await ask<PositionTag[]>('dealFenTag', { type: 'getList' })).data
/** Another one for each number. */
function position(number: number): string {
  const board = parseFenBoard('4k4/9/9/9/9/9/9/9/9/3K5')
  // Rows 0 and 9 hold the kings, so numbers from 0 to 71 land on the empty rows between them, each
  // on a square of its own. Number 50 gives row 1 + 5 and column 5.
  board[1 + Math.floor(number / 9)]![number % 9] = 'R'
  return `${formatFenBoard(board)} w`
}

it('files positions with what people note of them', async () => {
  for (const name of ['开局', '残局']) await ask('dealCat', { type: 'add', name, ctype: 2 })
  const [, opening, ending] = await folders(2)
  // Both folders were added with `ctype` 2, so the list without one still has just the main
  // folder.
  expect(await folders()).toEqual([{ id: 0, name: '主目录', chessnums: 0, sort: 0 }])
  await collect({ type: 'fen', fen: startFen, reverse: true, catid: opening?.id })
  await collect({ type: 'fen', fen: position(1), reverse: false })
  await ask('updateCollect', { type: 'fen', fen: position(1), collectType: 'remark', remark: 'Abc 车炮' })
  for (const name of ['常错', '精彩']) await ask('dealFenTag', { type: 'add', name })
  const [wrong, fine] = await tags()
  const [second] = await positions({ catid: 0 })
  await ask('dealFenTag', { type: 'bind', fenids: [second?.id], tagids: [wrong?.id, fine?.id] })
  // One tag stays and one goes again, which gives the tag filter below a match and an empty
  // answer.
  await ask('dealFenTag', { type: 'unbind', fenids: [second?.id], tagids: [fine?.id] })

  // Moving several keeps the rest.
  await collect({ type: 'fen', fen: [position(1), startFen], catid: ending?.id })
  // Moved rows keep their ids, and the list runs from the highest id down. So the position that
  // was collected second stands first, whatever the order in the batch.
  const first = { fen: startFen, reverse: 1, remark: '', tags: [], catid: ending?.id }
  const noted = { fen: position(1), reverse: 0, remark: 'Abc 车炮', tags: [{ id: wrong?.id, name: '常错' }], catid: ending?.id }
  expect(await positions({ catid: ending?.id })).toMatchObject([noted, first])
  // The same position is found by its tag, by its remark in another letter case and by a part of
  // the tag's name.
  expect([await positions({ tagid: wrong?.id }), await positions({ keyword: 'aBC' }), await positions({ keyword: '错' })]).toMatchObject([[noted], [noted], [noted]])
  // The move has emptied folder 0, `%` is an ordinary character to `instr` and no wildcard, and
  // the second tag was unbound.
  expect([await positions({ catid: 0 }), await positions({ keyword: '%' }), await positions({ tagid: fine?.id })]).toEqual([[], [], []])

  await ask('dealFenTag', { type: 'delete', id: wrong?.id })
  // Deleting a tag only loosens it: the position is still found by its remark, now without tags.
  expect([await tags(), (await positions({ keyword: '车' }))[0]?.tags]).toMatchObject([[{ name: '精彩', nums: 0 }], []])
  expect((await ask<CollectFolder[]>('dealCat', { type: 'sort', ctype: 2, ids: [ending?.id, opening?.id] })).data).toMatchObject([
    { id: 0 }, { id: ending?.id, chessnums: 2 }, { id: opening?.id, chessnums: 0 },
  ])
  await ask('dealCat', { type: 'delete', id: ending?.id })
  expect([(await folders(2)).length, await positions({ keyword: '车' })]).toEqual([2, []])
})

it('touches nothing of other people', async () => {
  await ask('dealCat', { type: 'add', name: '我的' })
  await ask('dealFenTag', { type: 'add', name: '我的' })
  await collect({ type: 'fen', fen: position(2) })
  const [folder, tag, item] = [(await folders()).at(-1), (await tags()).at(-1), (await positions({ catid: 0 }))[0]]
  await ask('dealFenTag', { type: 'bind', fenids: [item?.id], tagids: [tag?.id] })
  const tries = [
    ['dealCat', { type: 'update', id: folder?.id, name: '你的' }], ['dealCat', { type: 'delete', id: folder?.id }],
    ['dealCat', { type: 'sort', ctype: 1, ids: [folder?.id] }], ['dealFenTag', { type: 'update', id: tag?.id, name: '你的' }],
    ['dealFenTag', { type: 'delete', id: tag?.id }], ['dealFenTag', { type: 'unbind', fenids: [item?.id], tagids: [tag?.id] }],
    ['updateCollect', { type: 'fen', fen: position(2), collectType: 'cancel' }],
  ] as const
  // The answers aren't looked at, as a route may quietly do nothing; what counts is the state that
  // is read back below.
  for (const [route, body] of tries) await ask(route, body, other)
  expect(await collect({ type: 'fen', fen: position(2), catid: folder?.id }, other)).toMatchObject({ errno: 40000, message: '目录不存在' })
  // Folder, tag and item were read before the binding, so the one bound position is added to what
  // is expected of them.
  expect([(await folders()).at(-1), (await tags()).at(-1), (await positions({ catid: 0 }))[0]]).toMatchObject([folder, { ...tag, nums: 1 }, { ...item, tags: [{ id: tag?.id }] }])
})

it('says what to do when a collection is full, and files nothing of a batch that doesn’t fit', async () => {
  const quota = async () => (await ask<CollectQuota>('dealCat', { type: 'quota' })).data
  const all = Array.from({ length: 51 }, (_, index) => position(index))
  // Position 2 is there from the test before, so 50 of the 51 are new, and 1 + 50 is over the
  // limit.
  expect(await collect({ type: 'fen', fen: all, quotaAware: 1 })).toMatchObject({ errno: errnoCollectLimit, message: '最多可收藏 50 个局面，开通VIP可无限收藏' })
  expect(await quota()).toEqual({ limit: 50, vip: 0, chess: 0, fen: 1 })
  // 49 new ones and the one that is there make exactly 50, which still fits.
  expect(await collect({ type: 'fen', fen: all.slice(0, 50), quotaAware: 1 })).toMatchObject({ errno: 0 })
  expect(await collect({ type: 'fen', fen: all[50] })).toMatchObject({ errno: 40000 })
  // Filing again what is there needs no room, even in a full collection.
  expect(await collect({ type: 'fen', fen: all[0], quotaAware: 1 })).toMatchObject({ errno: 0 })
  await service.client().fetch('/dev/give', { uid: 1004, aiMembership: 30 })
  expect(await collect({ type: 'fen', fen: all[50], quotaAware: 1 })).toMatchObject({ errno: 0 })
  expect(await quota()).toMatchObject({ vip: 1, fen: 51 })
})

it('collects the records that one may read', async () => {
  const save = async (title: string) => {
    const body = { moves: ' 7747 1 0 0', fen: startFen, newnotes: '[]', source: 'create', chessid: '' }
    const { data: { chessid } } = await ask<SavedRecord>('saveChess', body, other)
    await ask('editChess', { chessid, title, redname: '', blackname: '', result: '4' }, other)
    return chessid
  }
  const [secret, shared] = [await save('秘谱'), await save('名局')]
  // A new record starts unshared. Its maker opens this one here, and the other stays unreadable
  // for `user`.
  await other.request('game.gameHandler.getShare', { type: 'chess', chessid: shared, platform: 'APP' })
  const listed = async (filter: object = {}) => (await ask<RecordRow[]>('getCollects', { type: 'chess', catid: 0, page: 1, ...filter })).data
  // One record that he may not read refuses the batch, so the readable one isn't filed either.
  expect(await collect({ type: 'chess', id: [shared, secret] })).toMatchObject({ errno: 40400 })
  expect(await listed()).toEqual([])
  await collect({ type: 'chess', id: String(shared) })
  expect(await listed({ title: '名' })).toMatchObject([{ chessid: shared, title: '名局', onlinesource: 0 }])
  expect([await listed({ title: '秘' }), await listed({ catid: 7 })]).toEqual([[], []])
  const toggle = async () => (await user.request('game.gameHandler.userCollect', { chessid: shared })).data
  // The elements are awaited from left to right, so the list is read between the two toggles. The
  // first takes away what was collected above, and the second puts it back.
  expect([await toggle(), await listed(), await toggle()]).toEqual([{ isCollect: 0 }, [], { isCollect: 1 }])
  // Its maker hears of it once.
  expect((await other.request('game.gameHandler.getCollectList', { page: 1 })).data).toMatchObject([{ uid: 1004, title: '名局', id: shared }])
})
