/*
 * Tests the clubs from outside: players enter a running service, send the requests of the protocol
 * and compare the answers and pushes. Each test starts a service of its own with the seeded clubs,
 * so members and rooms of one don't reach the next. Time stands under the test's control, which
 * lets days pass at once for accounts that end and clubs that are cleared away. Within a test the
 * steps build on each other, and their order matters.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { ManualClock } from '@/core/clock'
import type { ClubCard, ClubMemberRow, ClubOpening, ClubProvince, ClubRow, ClubTableRow } from '@/core/protocol/clubs'
import type { PlayPayload } from '@/core/protocol/room'
import { FakeEngine } from '../testing/fake-engine'
import { Player } from '../testing/player'
import { startService, type TestService } from '../testing/start'
import { seededClubs } from './seed'

const { street, official, south } = seededClubs
const ok = expect.objectContaining({ errno: 0 })
/**
 * Any errno will do: the part of the message tells which refusal it was.
 */
const refused = (message: string) => expect.objectContaining({ errno: expect.any(Number), message: expect.stringContaining(message) })
const timeRule = { gametime: 600, steptime: 60, readtime: 30, addsecond: 0, firststep: [3, 30] }
/**
 * In milliseconds, as the manual clock is advanced.
 */
const day = 86_400_000

let clock: ManualClock
let service: TestService
beforeEach(async () => {
  // A new clock as well, or the days that one test lets pass would show in the next.
  clock = new ManualClock()
  service = await startService({}, { clock, engine: () => new FakeEngine() })
})
afterEach(() => service.close())

/**
 * The players come back in the order of the uids, whoever gets in first.
 */
const enter = (...uids: number[]) => Promise.all(uids.map((uid) => Player.enter(service, uid)))
const card = async (player: Player, numbers: number) => (await player.ask<ClubCard>('getAssociation', { op: 'init', numbers })).data
/**
 * Asks for places 0 to 2, so the index in the answer is the place.
 */
const tables = async (player: Player, numbers = street) =>
  (await player.ask<ClubTableRow[]>('getAssociation', { op: 'getTableStatus', numbers, tableIndexs: [0, 1, 2] })).data
/**
 * Whoever opens asks for the first seat. The facts come last and can override it or add a
 * password.
 */
const open = (player: Player, tableIndex: number, facts: object = {}) =>
  player.ask<{ roomID: number }>('createHydzRoom', { type: 'QS', numbers: street, role: 1, tableIndex, ...facts })
const join = (player: Player, roomID: number, facts: object = {}) => player.ask<PlayPayload>('joinRoom', { roomID, ...facts })

it('seats two who tap the same free seat opposite each other, and lets everybody else watch', async () => {
  const [one, two, third, visitor] = await enter(1002, 1003, 1101, 1007)
  const answers = await Promise.all([open(one!, 0), open(two!, 0)])
  // Either may win, hence the sorting. The empty message belongs to the one who made the room.
  expect(answers.map(({ message }) => message).sort()).toEqual(['', '该桌已有人'])
  // Whoever was told that the table is taken came second.
  const [first, second] = answers[0]!.message ? [two!, one!] : [one!, two!]
  const { roomID } = answers[0]!.data
  // The loser gets the same room, so that he can join it.
  expect(answers[1]!.data).toEqual({ roomID })
  // Role 2 is the seat opposite, role 3 further down is watching.
  expect(await join(second, roomID)).toMatchObject({ errno: 0, message: '', data: { role: 2, roomType: 'QS' } })
  expect(await join(third!, roomID)).toMatchObject({ data: { role: 3 } })

  expect(await open(visitor!, 1)).toEqual(refused('加入棋社后才能开桌'))
  // Not an error: he is let in to watch, with the reason why he can't sit.
  expect(await join(visitor!, roomID)).toMatchObject({ errno: 0, message: expect.stringContaining('加入棋社'), data: { role: 3, seatRefusal: { club: street, needs: 'membership' } } })
  // The two who watch are the third member and the visitor. He reads an empty password because
  // this table has no lock.
  expect((await tables(visitor!))[0]).toEqual({
    playing: { roomID, players: [expect.objectContaining({ uid: first.uid }), expect.objectContaining({ uid: second.uid })], pgNum: 2 },
    tableInfo: { password: '', info: '快棋' },
  })
  // One table in use: the visitor's refused attempt has left no room at place 1.
  expect(await card(third!, street)).toMatchObject({ tablenum: 25, playTablesLength: 1 })

  // Who is kept out during a game plays it to its end, and no other.
  const owner = (await enter(1001))[0]!
  await first.ask('createHydzRoom', { timeRule })
  // The game starts when both are ready.
  for (const player of [first, second]) expect(await player.ask('updateRoom', { status: 1 })).toEqual(ok)
  await first.next('onMsg_gameStart')
  const kick = (kickUid: number) => owner.ask('kickRoomByManager', { numbers: street, tableIndex: 0, kickUid })
  expect(await kick(1003)).toEqual(refused('对局进行中，不能请离'))
  // Status -1 shuts him out of the club, and that works during a game, unlike taking him off his
  // seat.
  expect(await owner.ask('updateAssociation', { op: 'updateUser', numbers: street, kickUid: 1003, status: -1 })).toEqual(ok)
  await one!.ask('vote', { type: 3 })
  await two!.next('onMsg_gameEnd')
  // The running game went to its end, but checkPlayer stops the next one.
  expect(await two!.ask('updateRoom', { status: 1 })).toEqual(refused('您已不是该棋社的成员'))
  // The same request from somebody without rights in that club is refused, and the owner's now
  // succeeds because the game is over.
  expect([await one!.ask('kickRoomByManager', { numbers: official, tableIndex: 0, kickUid: 1003 }), await kick(1003)]).toEqual([refused('只有社长和管理员'), ok])
  expect((await two!.next('onMsg_kickRoom')).message).toContain('转为旁观')
  // Off his seat and no member any more, he can just watch.
  expect(await join(two!, roomID)).toMatchObject({ data: { role: 3 } })
})

it('asks members for the password of a locked table', async () => {
  const [owner, admin, one, two, guesser] = await enter(1001, 1002, 1003, 1101, 1102)
  const lock = (player: Player, password: string | number, tableIndex = 2) =>
    player.ask('updateAssociation', { op: 'updateTable', numbers: street, tableIndex, password })
  // An ordinary member, five digits, and place 25 of a club whose last is 24 are refused. The zero
  // in front of 0123 shows that a password is kept as text.
  expect([await lock(one!, '1234'), await lock(admin!, '12345'), await lock(admin!, '1234', 25), await lock(admin!, '0123')]).toEqual([
    refused('只有社长和管理员'), refused('4 位数字'), refused('参数错误'), ok,
  ])
  // The member sees that there is a lock, the owner sees the password. The description has
  // survived the change.
  expect([(await tables(one!))[2]!.tableInfo, (await tables(owner!))[2]!.tableInfo]).toEqual([{ password: '*', info: '对抗赛专用' }, { password: '0123', info: '对抗赛专用' }])

  expect([await open(one!, 2), await open(one!, 2, { password: '0000' })]).toEqual([refused('需要密码'), refused('密码不正确')])
  const { roomID } = (await open(one!, 2, { password: '0123' })).data
  // A wrong password is refused outright, while none at all, as in the next step, lets him in to
  // watch.
  expect(await join(two!, roomID, { password: '9999' })).toEqual(refused('密码不正确'))
  expect(await join(two!, roomID)).toMatchObject({ message: expect.stringContaining('需要密码'), data: { role: 3 } })
  expect(await join(two!, roomID, { password: '0123' })).toMatchObject({ data: { role: 2 } })
  // Who has known it may stand up and sit down again.
  await two!.ask('leaveRoom', { roomID })
  // No password this time: the room has noted him as admitted.
  expect(await join(two!, roomID)).toMatchObject({ data: { role: 2 } })
  await two!.ask('leaveRoom', { roomID })
  // She has never given the password at this table, but managers don't need one.
  expect(await join(admin!, roomID)).toMatchObject({ data: { role: 2 } })

  // Nobody tries them all out.
  const guesses = await Promise.all(Array.from({ length: 12 }, (_, guess) => join(guesser!, roomID, { password: `${1000 + guess}` })))
  // Ten guesses are allowed at once, so of twelve the first is told that it is wrong and the last
  // that it comes too soon.
  expect([guesses[0], guesses[11]]).toEqual([refused('密码不正确'), refused('过于频繁')])

  // Here -1 takes the lock away, and the description stays once more.
  expect(await lock(owner!, -1)).toEqual(ok)
  expect((await tables(two!))[2]!.tableInfo).toEqual({ password: '', info: '对抗赛专用' })
})

it('keeps rights where they belong, and passes a club on when its owner goes', async () => {
  const [owner, admin, member, visitor] = await enter(1007, 1003, 1131, 1004)
  // Status 2 makes a manager, 1 an ordinary member, and -1 shuts somebody out.
  const change = (player: Player, kickUid: number, status: number) => player.ask('updateAssociation', { op: 'updateUser', numbers: south, kickUid, status })
  expect(await change(member!, 1003, 2)).toEqual(refused('只有社长和管理员'))
  expect(await change(owner!, 1003, 2)).toEqual(ok)
  expect(await change(admin!, 1007, 1)).toEqual(refused('不能修改社长的身份'))
  // The new manager uses the right that he was given two steps before.
  expect(await change(admin!, 1131, -1)).toEqual(ok)
  // Being shut out of the club closes its group chat to him too.
  expect(await member!.ask('joinGroup', { type: 'association', creatorID: south })).toEqual(refused('不在这个群聊中'))
  expect(await admin!.ask('joinGroup', { type: 'association', creatorID: south })).toEqual(ok)

  const own = async (player: Player) => (await player.ask<ClubRow[]>('getAssociations', { op: 'my', page: 1, psize: 10, province: null })).data.map(({ numbers }) => numbers)
  const act = (player: Player, deed: 'join' | 'out', numbers = south) => player.ask(`${deed}Association`, { numbers })
  expect(await own(member!)).toContain(south)
  // Leaving doesn't wipe out the ban: the club goes from his list, but he can't come back by
  // joining anew.
  expect([await act(member!, 'out'), await act(member!, 'join')]).toEqual([ok, refused('拉黑')])
  expect(await own(member!)).not.toContain(south)
  expect(await card(member!, south)).toMatchObject({ userStatus: -1, usernum: 7 })

  const people = async () => (await visitor!.ask<ClubMemberRow[]>('getAssociation', { op: 'getMembers', numbers: south, page: 1, psize: 20 })).data
  // Eight rows for a usernum of 7: the one who is shut out is listed last and not counted.
  expect((await people()).map(({ userStatus }) => userStatus)).toEqual([3, 2, 1, 1, 1, 1, 1, -1])
  expect(await act(owner!, 'out')).toEqual(ok)
  // The club passes to its one manager, and with the old owner gone 6 are left.
  expect(await card(visitor!, south)).toMatchObject({ uid: 1003, nickname: '当头一炮', usernum: 6 })
  // For somebody who has nothing to do with the club the key is missing altogether.
  expect(await card(visitor!, south)).not.toHaveProperty('userStatus')
  // Puts the visitor's joining a second after all that came before. When the club changes hands
  // again below, it goes to 1132 and not to him.
  await clock.advance(1000)
  expect([await act(visitor!, 'join'), await act(visitor!, 'join', 999_999)]).toEqual([ok, refused('没有这个棋社')])

  // An account that ends leaves its clubs, too.
  await admin!.client.api('do=self&op=cancel_apply', { confirm: '1' })
  // The account ends once these seven days are over, not with the request.
  await clock.advance(7 * day)
  // No manager was left this time, so an ordinary member has become the owner.
  expect((await people())[0]).toMatchObject({ uid: 1132, userStatus: 3 })
})

it('opens clubs for whoever founds one, and clears away those that nobody uses', async () => {
  const [founder, friend] = await enter(1007, 1003)
  const found = (name: string) => founder!.ask<{ numbers: number }>('createAssociation', { name, notice: '' })
  expect([await found(' '), await found('赌球交流')]).toEqual([refused('请填写棋社名称'), refused('违规')])
  // With the seeded club that 1007 owns already, these two make three, which is why the next one
  // is refused.
  const [unused, used] = [(await found('冷清')).data.numbers, (await found('热闹')).data.numbers]
  expect(await found('第四个')).toEqual(refused('最多创建 3 个'))
  expect(String(unused)).toMatch(/^\d{6}$/)
  expect(await card(founder!, unused)).toMatchObject({ tablenum: 10, usernum: 1, userStatus: 3, extra: '' })
  // The second member is what sets this club apart from the unused one.
  expect(await friend!.ask('joinAssociation', { numbers: used })).toEqual(ok)
  await clock.advance(10 * day)
  // After ten days the club with nobody but its founder is gone, while the other still stands.
  expect(await founder!.ask('getAssociation', { op: 'init', numbers: unused })).toEqual(refused('没有这个棋社'))
  expect(await card(founder!, used)).toMatchObject({ name: '热闹', usernum: 2 })
})

it('finds clubs by province and by opening', async () => {
  const [player] = await enter(1004)
  const rows = async (op: string, province: string | null = null) =>
    (await player!.ask<ClubRow[]>('getAssociations', { op, province, page: 1, psize: 50 })).data.map(({ numbers, extra }) => [numbers, extra])
  // The city is shown for official clubs, so the other one has an empty extra.
  expect((await rows('hot')).slice(0, 2)).toEqual([[official, '杭州市'], [street, '']])
  // A province without clubs gives an empty list and no error, and so does somebody who belongs to
  // none.
  expect([await rows('location', '浙江省'), await rows('location', '西藏自治区'), await rows('my')]).toEqual([[[official, '杭州市']], [], []])
  const { data: provinces } = await player!.ask<ClubProvince[]>('getAssociationProvinces', {})
  expect(provinces).toContainEqual({ province: '浙江省', clubs: 1 })
  expect(provinces.map(({ province }) => province)).not.toContain('西藏自治区')
  // Takes the id of a parent opening; 0 asks for the top of the tree.
  const openings = async (pid: number) => (await player!.client.request<ClubOpening[]>('tree.treeHandler.getAssociationKjCategories', { pid })).data
  const [cannon] = await openings(0)
  expect(cannon).toMatchObject({ name: '中炮局', hasChild: 6, associationInfo: { numbers: official, isofficial: 1 } })
  // The id from the first answer leads one level down.
  expect((await openings(cannon!.id))[0]).toEqual({ id: expect.any(Number), name: '中炮对屏风马', hasChild: 5 })
})
