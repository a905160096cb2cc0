/*
 * Plays opening moves from the start position and checks the name that the resulting board gets,
 * then checks endgames by the pieces left. Only the board is classified, not the way to it.
 */
import { expect, it } from 'vitest'
import { rotateBoard, type Board } from './board'
import { parseFenBoard } from './fen'
import { parseMoveNotation } from './notation'
import { positionAfter, startPosition } from './position'
import { classifyPosition } from './position-class'

function after(moves: string): Board {
  return moves.split(' ').reduce((position, text) => {
    const move = parseMoveNotation(text, position)
    // Without this a mistyped move in the table would go on with no move at all.
    if (!move) throw new Error(text)
    return positionAfter(position, move)
  }, startPosition).board
}

it.for([
  ['炮二平五 炮8平5', '中炮对顺炮'],
  ['炮二平五 炮2平5', '中炮对列炮'],
  ['炮二平五 马8进7 兵五进一 马2进3 兵五进一', '中炮急冲中兵'],
  ['炮二平五 马8进7 马二进三 马2进3', '中炮对屏风马'],
  ['炮二平五 马2进3 马二进三 炮8平6', '中炮对反宫马'],
  ['炮二平五 马8进7 马二进三 马2进1', '中炮对单提马'],
  ['炮二平五 马8进7 马二进三 炮8平9 车一平二 车9平8', '中炮对三步虎'],
  ['炮二平五 马8进7 马二进三 车9平8 兵七进一 炮8进4', '中炮对左炮封车'],
  ['相三进五', '飞相局'],
  ['兵七进一', '仙人指路'],
  ['马八进七', '起马局'],
  ['炮二平六', '过宫炮'],
  ['炮二平四', '仕角炮'],
  ['兵一进一', undefined],
] as const)('knows what %s has become, from either side', ([moves, name]) => {
  const board = after(moves)
  // The same position must get the same name when the board is turned.
  for (const seen of [board, rotateBoard(board)]) expect(classifyPosition(seen).opening?.name).toBe(name)
})

it('counts what is left of an endgame', () => {
  // Two advisors and two elephants are summed up as 士象全; with 8 pieces on the board no opening is
  // told.
  expect(classifyPosition(parseFenBoard('2bak4/4a4/8b/9/9/9/9/9/4N4/3K1R3'))).toMatchObject({ phase: 'endgame', opening: null, material: { red: '车马', black: '士象全' } })
  expect(classifyPosition(parseFenBoard('3k5/9/3a5/2p1p4/8p/9/9/9/9/4K4')).material).toEqual({ red: '光帅', black: '三卒单士' })
})
