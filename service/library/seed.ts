/*
 * Stores the games of the demo base as rated records between two fixed accounts, then writes a
 * strength rating for one of them and has both judged. The records must go in first, because the
 * judging reads their similarities back.
 */
import { originOfRoom } from '@/core/protocol/records'
import { startFen } from '@/rules/position'
import { gradeOf, strengthGrades } from '../common/grades'
import { dayStart, seconds } from '../core/clock'
import { newcomer } from '../ratings/ratings'
import type { Service } from '../service'
import { readBase } from './base-files'

const people = [1001, 1008] as const
const day = 24 * 3600

/** 1001 and 1008 have met now and then in rated games, and an engine has looked at every move: the tutor has something to say. */
export function seedReviewedGames({ accounts, clock, ratings, records }: Service): void {
  const grade = (uid: number): string => gradeOf(strengthGrades, ratings.value(uid, 'strength'))
  const games = readBase('demo')
  for (const [index, { line, best, scores, similar, result, reason }] of games.entries()) {
    // The colours alternate: at index 0 the first of the pair has red, at index 1 the second.
    const [red, black] = index % 2 === 0 ? people : [people[1], people[0]]
    // Moves stand without separators, four characters apiece: h2e2h7e7 gives two. An empty line
    // matches nothing, hence the fallback to an empty list.
    const moves = line.match(/.{4}/g) ?? []
    records.add({
      red_uid: red, black_uid: black, redname: accounts.get(red).nickname, blackname: accounts.get(black).nickname,
      redgrade: grade(red), blackgrade: grade(black), origin: originOfRoom.QLCP, result, reason, title: '棋力评测',
      fen: startFen, moves, scores, best, similar, at: dayStart(seconds(clock)) - (games.length - index) * day,
    })
  }
  ratings.put({ uid: 1008, line: 'strength', value: newcomer.strength, games: games.length, wins: 5, draws: 2 })
  for (const uid of people) ratings.judge(uid, records.similarities(uid, games.length))
}
