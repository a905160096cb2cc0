/*
 * Holds the endings as one ordered table and answers questions about it: which row has an id, a
 * code or the material of a board, which row follows another, and which stored position a count of
 * wins leads to. The table is built once, when the module loads: `entry` joins the literal facts
 * of a row with a name worked out from its code and with the positions stored under its id. The
 * lookups scan that table and return its own rows, not copies, so all callers share them.
 */
import type { Board } from '../board'
import { materialCodeOf, materialVsText } from './material-code'
import { endingPositions } from './positions'

export interface EndingPosition {
  /** The board; red is to move. */
  fen: string
  /** Plies to the end with best play on both sides. */
  dtm: number
}

/** Of all positions of a material: percentages for red, the longest win in plies and the number of positions. */
export interface EndingStats {
  /**
   * The three percentages of a row add up to 100, for example 94.37 + 0.57 + 5.06 for r-vs-n; the
   * catalog test checks this for every row.
   */
  win: number
  draw: number
  loss: number
  /**
   * It covers the whole material, not just the stored positions: rn-vs-r has 121 here, while its
   * farthest stored position is 53 plies from the end.
   */
  longest: number
  count: number
}

export interface EndingCatalogEntry {
  /** Names the ending in stored progress and to the service. */
  id: string
  name: string
  group: EndingGroupId
  /** As `materialCodeOf` tells it. */
  code: string
  /**
   * Worked out from `code` by `materialVsText`, so it can't disagree with it: "KPK" gives "兵 vs
   * 单将".
   */
  codeName: string
  /**
   * Set by hand in each row; no code derives it from `stats`. In the present table the rows tagged
   * 必胜 have a win share of 79.56 or more, the others 72.71 or less.
   */
  tag: '必胜' | '巧胜'
  tip: string
  stats: EndingStats
  /**
   * Nearest mate first, an order that `catalogPositionIndex` relies on to make the positions
   * harder win by win. Empty when nothing is stored under the id.
   */
  fens: readonly EndingPosition[]
}

/**
 * The order here is the order in which `catalogGroupsWithItems` returns the groups. `as const`
 * keeps the ids as literal types, so a row with a misspelt group doesn't compile.
 */
export const endingCatalogGroups = [
  { id: 'pawn', name: '兵类' },
  { id: 'knight', name: '马类' },
  { id: 'cannon', name: '炮类' },
  { id: 'rook', name: '车类' },
  { id: 'duo', name: '双子类' },
] as const

export type EndingGroup = (typeof endingCatalogGroups)[number]
type EndingGroupId = EndingGroup['id']

/**
 * The first three are plain numbers to the type checker, so swapping two of them in a row compiles
 * and still adds up to 100; keep the order of the labels.
 */
type Stats = [win: number, draw: number, loss: number, longest: number, count: number]

function entry(id: string, group: EndingGroupId, name: string, code: string, tag: '必胜' | '巧胜', stats: Stats, tip: string): EndingCatalogEntry {
  const [win, draw, loss, longest, count] = stats
  return { id, name, group, code, codeName: materialVsText(code), tag, tip, stats: { win, draw, loss, longest, count }, fens: positionsOf(id) }
}

/**
 * Turns the text block of an ending into records, one for each line: "5 3k5/6P2/…" becomes a `dtm`
 * of 5 and the board behind it. An id without a block gives an empty list.
 */
function positionsOf(id: string): EndingPosition[] {
  // Splitting an empty text still yields one empty string, which `filter(Boolean)` drops;
  // otherwise an ending without positions would get one with a blank board text.
  return (endingPositions[id] ?? '').trim().split(/\s*\n\s*/).filter(Boolean).map((line) => {
    // Only the first two fields are kept, so a side to move written behind the board would be
    // lost; the stored lines hold boards with red to move.
    const [dtm, fen = ''] = line.split(' ')
    return { fen, dtm: Number(dtm) }
  })
}

/** The classic endings, in the order of lists. Red wins every one of their positions. */
export const endingCatalog: readonly EndingCatalogEntry[] = [
  entry('p-vs-k', 'pawn', '单兵擒王', 'KPK', '必胜', [83.42, 16.58, 0, 19, 5841],
    '帅先占住中路，把将限制在一侧；兵留在高位从旁逼近，不要急着冲到底线，最后与帅配合困毙老将。'),
  entry('pp-vs-a', 'pawn', '双兵胜单士', 'KPPKA', '必胜', [86.91, 13.09, 0, 33, 697077],
    '帅占中路助攻，双兵并肩推进到九宫旁。先用一兵牵住或换掉士，再用另一兵擒将；两兵都别过早下到底线。'),
  entry('pp-vs-aa', 'pawn', '双兵胜双士', 'KPPKAA', '必胜', [79.56, 20.44, 0, 55, 1241850],
    '帅控制一条将的出路，双兵分占两翼。用一个兵去换双士中的关键一士，或锁住宫心后另一兵入宫成杀。'),
  entry('pp-vs-bb', 'pawn', '双兵巧胜双象', 'KPPKBB', '巧胜', [53.4, 46.6, 0, 41, 2985957],
    '双象难护中路，先用帅占中限制将的活动，再让双兵走到九宫肋道两旁。兵位越高越灵活，沉到底线多半成和。'),
  entry('ppp-vs-aabb', 'pawn', '三兵胜士象全', 'KPPPKAABB', '巧胜', [49.5, 50.5, 0, 91, 372228336],
    '三个兵先联手逼近九宫，用一兵换去双士，剩下的双兵再胜双象。兵沉到底线就失去作用，每一步下兵都要想好。'),
  entry('n-vs-a', 'knight', '马胜单士', 'KNKA', '必胜', [98, 2, 0, 37, 44232],
    '先用帅占中路牵制，使将与士分在两边；马再从侧面控制将的落脚点，迫使士离开将的保护后吃掉它。'),
  entry('n-vs-b', 'knight', '马巧胜单象', 'KNKB', '巧胜', [14.56, 85.44, 0, 31, 65766],
    '将与象在同一侧时胜机最大：帅占中路把将封在那一侧，马绕到象的去路上，捉死孤象。将与象分在两侧多半成和。'),
  entry('np-vs-a', 'knight', '马兵胜单士', 'KNPKA', '必胜', [98.38, 1.62, 0, 33, 2313246],
    '兵从肋道逼近九宫，马在后面控制将和士的活动。先吃士或用兵换士都可以，但要留住一个能取胜的子。'),
  entry('np-vs-aa', 'knight', '马兵胜双士', 'KNPKAA', '必胜', [95.84, 4.16, 0, 41, 4149486],
    '帅占中路，兵先守住肋道，别急着下底；马绕到另一侧照将，逼双士离位，再由兵或马乘虚而入。'),
  entry('np-vs-ab', 'knight', '马兵胜士象', 'KNPKAB', '必胜', [92.69, 7.31, 0, 97, 15634254],
    '兵停在高位牵住将门，马从无象的一侧进攻。先分开士和象的联系，吃掉其中一个，余下的就是熟悉的必胜残局。'),
  entry('np-vs-aabb', 'knight', '马高兵巧胜士象全', 'KNPKAABB', '巧胜', [14.21, 85.79, 0, 129, 80498190],
    '只有高兵才有机会。抓住对方士象位置不整的时刻，马连续照将抢先，与兵合力破士；一旦守方补好士象便是和棋。'),
  entry('ac-vs-a', 'cannon', '炮仕胜单士', 'KACKA', '必胜', [98.31, 1.69, 0, 27, 206818],
    '仕是炮的炮架。帅占中路，把仕支到帅前，用炮借仕照将或牵制，逼士与将分离，再打掉孤士完成困毙。'),
  entry('ac-vs-b', 'cannon', '炮仕胜单象', 'KACKB', '必胜', [97.62, 2.38, 0, 29, 313376],
    '帅占中路限制将，炮借仕作架控制象的落点，让黑方无闲着可走，只好送掉象。耐心等一着往往比照将更有用。'),
  entry('ac-vs-aa', 'cannon', '炮仕胜双士', 'KACKAA', '必胜', [98.26, 1.74, 0, 47, 369908],
    '对方的双士也能给炮当炮架。帅占中路，炮在将的同一线上借士牵制，等黑方无路可走时打掉一士，再胜单士。'),
  entry('cp-vs-a', 'cannon', '炮兵胜单士', 'KCPKA', '必胜', [81.84, 18.16, 0, 27, 2352015],
    '炮留在后方，兵逼到九宫旁。借兵或士作炮架照将，迫使士离开后用兵占住宫心；兵不要早早沉底。'),
  entry('cp-vs-aa', 'cannon', '炮兵胜双士', 'KCPKAA', '必胜', [80.21, 19.79, 0, 45, 4165212],
    '帅与兵分别控制将的两条出路，炮回到自己一方的底线，利用黑士作架攻击中路，逼出空隙后兵入宫成杀。'),
  entry('r-vs-aa', 'rook', '车胜双士', 'KRKAA', '必胜', [98.32, 1.68, 0, 19, 76836],
    '帅占中路露头助攻，车从侧面牵住将和士。黑方走动任何一士都会露出破绽，先吃一士，再胜孤士。'),
  entry('r-vs-bb', 'rook', '车胜双象', 'KRKBB', '必胜', [96.87, 3.13, 0, 23, 180930],
    '车先占中路切断双象的联络，帅控制将的另一侧。两象不能互保时，车用照将兼捉象的着法得子。'),
  entry('r-vs-ab', 'rook', '车胜士象', 'KRKAB', '必胜', [96.95, 3.05, 0, 15, 285774],
    '士和象不能互相保护。用车照将抢先，同时捉住其中一个，吃掉后即可速胜；帅占中路能少走许多弯路。'),
  entry('r-vs-abb', 'rook', '车胜单缺士', 'KRKABB', '必胜', [96.36, 3.64, 0, 35, 847113],
    '先把车放到没有士的一侧照将，迫使将离开原位，再在中路捉象。破掉一象后阵形就散了。'),
  entry('r-vs-aab', 'rook', '车胜单缺象', 'KRKAAB', '必胜', [97.03, 2.97, 0, 31, 528936],
    '车占无象一侧的肋道，帅在中路配合，迫使双士活动。黑方无好着可走时，先捉死孤象，再胜双士。'),
  entry('r-vs-aabb', 'rook', '单车巧胜士象全', 'KRKAABB', '巧胜', [65.64, 34.36, 0, 63, 1560294],
    '士象全的正形单车攻不破，要趁将位不正或士象没有连好时下手。用照将不让黑方补好，先破一士或一象，再按必胜残局取胜。'),
  entry('r-vs-n', 'rook', '车胜马', 'KRKN', '必胜', [94.37, 0.57, 5.06, 25, 759987],
    '先把将和马分开，再用帅占中路、车控制马的落点。孤马离开将的保护后，照将兼捉马即可得子。'),
  entry('r-vs-c', 'rook', '车胜炮', 'KRKC', '必胜', [97.75, 2.25, 0, 15, 786132],
    '炮没有炮架就守不住。帅占中路限制将，车照将时顺手捉炮；小心别把自己的帅、车和黑将摆成炮能利用的一线。'),
  entry('r-vs-aan', 'rook', '车胜马双士', 'KRKAAN', '必胜', [94.43, 0.18, 5.39, 73, 6440950],
    '马是双士的支柱。先用车牵制马，使它不能回到将旁，再从侧面攻士；不要急于照将，帮黑方把子走到好位置。'),
  entry('r-vs-aac', 'rook', '车巧胜炮双士', 'KRKAAC', '巧胜', [55.61, 40.98, 3.41, 47, 6644410],
    '炮在士后归位就是和棋。趁炮还在外面，用车切断它的归路，照将时捉炮或捉士；黑方不能靠不停照将来求和。'),
  entry('rp-vs-aabb', 'rook', '车兵胜士象全', 'KRPKAABB', '必胜', [95.53, 4.47, 0, 61, 76886442],
    '兵逼近九宫，用兵换一士或一象，剩下单车便能取胜。也可以兵占肋道锁住将门，车从另一侧照杀。'),
  entry('rp-vs-r', 'rook', '车兵巧胜车', 'KRPKR', '巧胜', [66.6, 13.35, 20.05, 75, 36884733],
    '帅占中路是胜负关键。车护住兵逐步逼近九宫，用帅挡住对方的照将，再与兵配合攻将；兵还在高位时兑车也能取胜。'),
  entry('nn-vs-aabb', 'duo', '双马胜士象全', 'KNNKAABB', '必胜', [92.97, 7.03, 0, 61, 67579074],
    '双马互相保护，从同一侧逼近九宫。一马控制将的出路，另一马照将捉士，先破士再破象，不要让两马分散得太远。'),
  entry('cc-vs-aa', 'duo', '双炮胜双士', 'KCCKAA', '必胜', [96.64, 3.36, 0, 27, 3447114],
    '两炮一前一后排在同一线上就能重炮照将，前炮作架，后炮发力。帅占中路，把将逼到边线便可成杀。'),
  entry('cc-vs-ab', 'duo', '双炮胜士象', 'KCCKAB', '必胜', [94.38, 5.62, 0, 49, 13272810],
    '两炮互为炮架。帅先占中路，一炮牵住将和士，另一炮去打孤象；黑方士象失去联络后，再用重炮取胜。'),
  entry('acc-vs-aabb', 'duo', '双炮仕胜士象全', 'KACCKAABB', '必胜', [93.3, 6.7, 0, 75, 301820882],
    '仕留在中路给炮作架。先用一炮牵住中路的士象，另一炮从侧翼攻象，破掉一象后再转攻九宫；步数长，别急着交换。'),
  entry('nc-vs-aa', 'duo', '马炮胜双士', 'KNCKAA', '必胜', [96.8, 3.2, 0, 41, 6870514],
    '马在前，炮在后。用马控制将的活动并给炮作架，帅占中路配合，常以马后炮或炮借黑士照将取胜。'),
  entry('nc-vs-aabb', 'duo', '马炮胜士象全', 'KNCKAABB', '必胜', [92.99, 7.01, 0, 71, 135124698],
    '先让炮占中路牵住士象，马绕到侧翼卧槽或挂角。照将逼动士象后先破一士，再用马后炮结束战斗。'),
  entry('rr-vs-aabb', 'duo', '双车胜士象全', 'KRRKAABB', '必胜', [98.7, 1.3, 0, 41, 61659816],
    '两车分占两条肋道或一前一后，用一车换去双士也能取胜。帅占中路后，双车轮流照将，很快可以成杀。'),
  entry('rn-vs-r', 'duo', '车马巧胜车', 'KRNKR', '巧胜', [72.71, 9.33, 17.96, 121, 60233400],
    '帅占中路挡住对方车的照将，马靠近九宫控制将的落点，车伺机照杀。能兑掉双方的车也很好：单马必胜孤将。'),
]

export function findCatalogEntry(id: string): EndingCatalogEntry | null {
  return endingCatalog.find((row) => row.id === id) ?? null
}

export function findCatalogEntryByCode(code: string): EndingCatalogEntry | null {
  // Compares whole strings, so the letters must come in the order `materialCodeOf` writes them:
  // "KACKA" finds a row, "KCAKA" finds none.
  return endingCatalog.find((row) => row.code === code) ?? null
}

/** The row of what stands on a board, whoever is to move. */
export function findCatalogEntryOf(board: Board): EndingCatalogEntry | null {
  // Colours are not swapped: a red horse against a black chariot gives "KNKR", which has no row,
  // though "KRKN" has one.
  return findCatalogEntryByCode(materialCodeOf(board))
}

/** The first one follows the last. */
export function nextCatalogEntry(id: string): EndingCatalogEntry {
  // From the last of the 36 rows, (35 + 1) % 36 is 0. An unknown id has index -1 and so leads to
  // the first row as well.
  return endingCatalog[(endingCatalog.findIndex((row) => row.id === id) + 1) % endingCatalog.length]!
}

export function catalogGroupsWithItems(): { group: EndingGroup; items: EndingCatalogEntry[] }[] {
  // Groups keep their own order and rows that of the catalog; a group without rows is left out, so
  // no caller meets an empty list.
  return endingCatalogGroups
    .map((group) => ({ group, items: endingCatalog.filter((row) => row.group === group.id) }))
    .filter(({ items }) => items.length > 0)
}

/** Each win leads on to the next position, after the last one back to the first. */
export function catalogPositionIndex(entry: EndingCatalogEntry | null, wins: unknown): number {
  const count = entry?.fens.length ?? 0
  // `wins` may be stored data of any type: 2.9 is cut to 2, and "x" or undefined becomes NaN,
  // which `|| 0` turns into 0.
  const whole = Math.trunc(Number(wins)) || 0
  // The remainder keeps the sign of `whole`, so -1 of 5 gives -1; adding 5 and taking the
  // remainder again gives 4. The test of `count` avoids a remainder by zero, which is NaN.
  return count > 0 ? ((whole % count) + count) % count : 0
}

/** Moves of the side that plays first and last. */
export function pliesToMoves(plies: number): number {
  // The first side makes the odd plies, so a mate in 5 plies takes 3 of its moves and one in 19
  // takes 10.
  return plies > 0 ? Math.ceil(plies / 2) : 0
}
