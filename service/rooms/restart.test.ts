/*
 * Plays fifty games against a spawned service, kills it in the middle and starts another on the
 * same data directory. Then it compares what the second one reports with what the first had
 * answered: moves, ratings of finished games, and the time used in the current turn. Finally it
 * plays the next move where one is left.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import type { MemberCard } from '@/core/protocol/members'
import { toStep4List } from '@/rules/game-line'
import { matched, Player } from '../testing/player'
import { spawnService, type SpawnedService } from '../testing/spawn'

const games = 50
const line = ['h2e2', 'h9g7', 'h0g2', 'i9h9', 'i0h0', 'g6g5', 'b0c2', 'b9c7', 'c3c4', 'h7i7']

it('goes on with every game when it was killed, and has taken nobody’s time', async () => {
  const dataDir = mkdtempSync(path.join(tmpdir(), 'service-'))
  const running: SpawnedService[] = []
  const people: Player[] = []
  // Registered before anything is spawned, so that a failure halfway still closes the clients,
  // kills the processes and removes the directory, in that order.
  onTestFinished(() => {
    for (const { client } of people) client.close()
    for (const one of running) one.kill()
    rmSync(dataDir, { recursive: true, force: true })
  })
  const start = async () => {
    running.push(await spawnService({ DATA_DIR: dataDir, DEV: '1', ENGINE_WORKERS: '1' }))
    return running.at(-1)!
  }

  const before = await start()
  people.push(...(await Promise.all(Array.from({ length: 2 * games }, (_, index) => Player.guest(before, `guest-${index}`)))))
  const pairs: [red: Player, black: Player][] = []
  for (let index = 0; index < games; index++) pairs.push(await matched(people[2 * index]!, people[2 * index + 1]!))
  // Everybody plays on, until nobody answers any more; one game in five is over by then.
  const answered = pairs.map(() => 0)
  const begun = performance.now()
  const playing = pairs.map(async (pair, index) => {
    for (const [ply, move] of line.entries()) {
      // Ply 4 is red's turn. In games 0, 5, 10 and so on he gives up there, after four moves,
      // which the ratings below show as his loss.
      if (index % 5 === 0 && ply === 4) return void (await pair[0].ask('vote', { type: 3 }))
      await pair[ply % 2]!.move(move)
      // Counted after the answer has come, so this is the least that the service must have kept.
      answered[index]! += 1
    }
  })
  // Waits for the first five games or for game 7, whichever is sooner; the others may be cut off
  // at any ply.
  await Promise.race([Promise.all(playing.slice(0, 5)), playing[7]])
  before.kill()
  const played = performance.now() - begun

  const after = await start()
  const restarted = performance.now()
  await Promise.all(people.map((player) => player.comeBack(after)))
  for (const [index, [red, black]] of pairs.entries()) {
    const { isplaying, playData } = await red.state()
    // A move takes four characters: after 7 moves the first 28 are expected.
    const moves = toStep4List(line).join('').slice(0, 4 * playData.move_chess_step!)
    expect(playData).toMatchObject({ moves, roomID: red.roomID })
    // More than was answered is fine: a move may have been stored while its answer was lost in the
    // kill.
    expect(playData.move_chess_step).toBeGreaterThanOrEqual(answered[index]!)
    // Goes by the state and not by the index, since the kill may have come before a resignation
    // did.
    if (!isplaying) {
      const cards = await Promise.all([red, black].map(async ({ uid }) => (await red.ask<MemberCard>('getMemberInfo', { uid })).data))
      expect(cards.map(({ strength, strengthnum }) => [strength, strengthnum])).toEqual([[984, 1], [1016, 1]])
      continue
    }
    const { current_user = 0, player_times } = playData
    // What is left of the turn, taken from its whole, gives the seconds used. Time between the
    // kill and the restart must not show up in it.
    const { steptime, steptimeTotal } = player_times![current_user]
    // A second is the most that a killed service can have missed.
    expect(steptimeTotal - steptime).toBeLessThan((played + performance.now() - restarted) / 1000 + 1)
    // Undefined once all ten moves are played; then there is nothing to go on with.
    const next = line[playData.move_chess_step!]
    if (next) expect(await [red, black][current_user]!.move(next)).toMatchObject({ errno: 0 })
  }
})
