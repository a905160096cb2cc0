/*
 * Fills a service with sample clubs, members and table settings. It goes through the same methods
 * as client requests, so their rules hold: the words are checked, nobody founds a club while
 * leading three, and the first join takes away a new club's deadline. The accounts must be there
 * before, and a club must be created before people join it and its manager is named.
 */
import { crowd } from '../accounts/seed'
import { openings } from '../trees/openings'
import type { Service } from '../service'

const one = (index: number): number => crowd.first + index

/** Fixed numbers, so that a check finds them. */
export const seededClubs = { street: 100_008, official: 100_001, south: 100_020, east: 100_031, west: 100_046 }

/** Each opening has a club. */
const studies = [
  ['仙人指路局', '仙人指路研习社', '一着仙人指路，看对手往哪儿走。\n每周三晚上讲卒底炮。'],
  ['飞相局', '飞相研习社', '先把阵脚站稳，再看谁急。'],
  ['起马局', '起马研习社', '起马之后转什么阵，来这里摆一摆。'],
  ['过宫炮局', '过宫炮研习社', '炮过九宫，子力都往一边走。\n好处和坏处，下几盘就知道。'],
  ['士角炮局', '士角炮研习社', '士角炮稳在哪里，慢在哪里。'],
] as const

export function seedClubs({ accounts, clubs, clubTables }: Service): void {
  if (!accounts.find(crowd.first)) return
  const fill = (club: number, people: readonly number[]) => {
    // The leader may be in the list as well; join then answers false and changes nothing.
    for (const uid of people) clubs.join(uid, club)
  }
  const crowdFrom = (first: number, size: number) => Array.from({ length: size }, (_, index) => one(first + index))

  const street = clubs.create(1001, {
    name: '河界棋社', notice: '每晚八点开桌，快棋慢棋都有。\n下完一起复盘，落子无悔，输赢不吵。',
  }, { numbers: seededClubs.street, tables: 25 }).numbers
  fill(street, [1002, 1003, ...crowdFrom(0, 24)])
  // 1002 has to have joined above, or this is refused.
  clubs.changeStatus(1001, street, 1002, 2)
  clubTables.lock(1001, street, 2, '0808')
  clubTables.describe(1001, street, 2, '对抗赛专用')
  clubTables.describe(1001, street, 0, '快棋')
  clubTables.describe(1001, street, 1, '新手桌，欢迎让子')

  const official = clubs.create(1005, {
    name: '中炮研习社', notice: '一起研究中炮的各种变化：先手怎么攻，后手怎么守。\n每周六晚上拆一个新变着。',
  }, { numbers: seededClubs.official, official: 1, tables: 20, opening: openings.find(({ name }) => name === '中炮局')?.id }).numbers
  fill(official, [1001, 1007, ...crowdFrom(8, 40)])

  for (const [index, [opening, name, notice]] of studies.entries()) {
    // Index 0 gives number 100_002, led by crowd index 2, with 0 to 21 joining; index 4 gives
    // 100_006, led by 22, with 20 to 29. A seventh study would reach 100_008, which the street
    // club has.
    const numbers = clubs.create(one(2 + 5 * index), { name, notice }, {
      numbers: seededClubs.official + 1 + index, official: 1, tables: 10, opening: openings.find((known) => known.name === opening)?.id,
    }).numbers
    fill(numbers, crowdFrom(5 * index, 22 - 3 * index))
  }

  const south = clubs.create(1007, { name: '羊城茶座', notice: '周末喝茶下棋，等你来坐。' }, { numbers: seededClubs.south }).numbers
  fill(south, [1003, ...crowdFrom(30, 6)])

  const east = clubs.create(one(1), { name: '申城快棋社', notice: '五分钟一盘，午休来两局。' }, { numbers: seededClubs.east }).numbers
  fill(east, crowdFrom(12, 17))
  const west = clubs.create(one(4), { name: '蓉城盖碗茶', notice: '茶可以凉，棋不能急。\n欢迎带着残局来问。' }, { numbers: seededClubs.west }).numbers
  fill(west, crowdFrom(40, 12))
}
