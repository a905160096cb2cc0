/*
 * Checks the text exchanged with an engine without running one: the commands made from a search,
 * and the lines collected from made-up `info` texts.
 */
import { expect, it } from 'vitest'
import { startBoardFen } from '@/rules/fen'
import { readPosition } from './position'
import { searchCommands, UciLines } from './uci'

const say = (depth: number, rank: number, score: string, moves: string, time = 49) =>
  `info depth ${depth} seldepth 9 multipv ${rank} score ${score} nodes 1010 nps 20612 tbhits 0 time ${time} pv ${moves}`

/**
 * Two lines are wanted here, so a limit never marks a line as unfinished.
 */
function read(...texts: string[]) {
  const lines = new UciLines({ multiPv: 2 })
  for (const text of texts) lines.read(text)
  return lines.complete
}

it('counts ranks from 1 for the engine and from 0 for us', () => {
  const position = readPosition(`${startBoardFen} b`)
  const search = searchCommands({ position: { ...position, quietPlies: 50 }, multiPv: 2, nodes: 9, only: ['h9g7', 'a0a1'] })
  // The clock starts 20 plies late, the gap between the two draw limits: 50 quiet plies are told
  // as 30.
  expect(search.slice(1)).toEqual([`position fen ${startBoardFen} b - - 30 1`, 'go depth 30 nodes 9 searchmoves h10g8 a1a2'])
  // `a10` has a rank of two digits, which must be read as one number to give `a9`.
  expect(read(say(1, 1, 'cp 7', 'h10g8 a1a10'))).toEqual([[{ depth: 1, score: 7, moves: ['h9g7', 'a0a9'] }]])
})

it('tells the way to a mate in plies', () => {
  const scores = ['mate 1', 'mate 3', 'mate -1', 'mate -2', 'cp 31000'].map((score) => read(say(4, 1, score, 'a1a2'))[0]?.[0]?.score)
  // Mate in 3 moves takes 5 plies, so 30000 - 5; being mated in 2 takes 4, so -30000 + 4. Plain
  // scores stop at 29000, clear of the mates.
  expect(scores).toEqual([29_999, 29_995, -29_998, -29_996, 29_000])
})

it('takes only lists that a depth was finished for', () => {
  // The `lowerbound` text doesn't match and is passed over. The last list mixes depths 3 and 2, so
  // it is dropped.
  const found = read(
    say(1, 1, 'cp 9', 'a1a2'), say(1, 2, 'cp 5', 'b1b2'),
    say(2, 1, 'cp 8', 'b1b2'), say(2, 2, 'cp 7', 'a1a2'),
    say(3, 1, 'cp 50 lowerbound', 'i1i2'),
    say(3, 1, 'cp 60', 'c1c2'), say(2, 2, 'cp 8', 'b1b2'),
    'bestmove c1c2',
  )
  expect(found.map((lines) => lines.map(({ depth, moves }) => [depth, moves[0]]))).toEqual([
    [[1, 'a0a1'], [1, 'b0b1']],
    [[2, 'b0b1'], [2, 'a0a1']],
  ])
})

it('marks the line of a depth that a limit cut short, and tells nobody of it early', () => {
  const heard: number[] = []
  const lines = new UciLines({ multiPv: 1, movetime: 600, hear: ({ depth }) => heard.push(depth) })
  // 601 ms is past the limit of 600, so the second line is put down to depth 9 and not heard.
  for (const text of [say(9, 1, 'cp 7', 'h3e3 h10g8 h1g3'), say(10, 1, 'cp 9', 'b3e3', 601), 'bestmove b3e3']) lines.read(text)
  expect([heard, lines.complete]).toEqual([[9], [
    [{ depth: 9, score: 7, moves: ['h2e2', 'h9g7', 'h0g2'] }],
    [{ depth: 9, score: 9, moves: ['b2e2'], unfinished: true }],
  ]])
})
