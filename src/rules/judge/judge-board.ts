import type { Position } from '../position'
import type { MoveList, PackedMove, PackedUndo } from './packed-move'
import { maxMoves } from './packed-move'
import { blackToMoveHash, pieceHashes } from './position-hash'
import {
  advisorOrigins, advisorTargets, elephantOrigins, elephantTargets, generalTargets, horseOrigins, horseTargets, lineStops,
  lieToGeneral, noStop, onDiagonal, onHorseJump, onLine, palaceOf, pawnOrigins, pawnTargets, squareFiles, squareRanks, stride,
} from './square-tables'
import {
  advisor, black, cannon, chariot, elephant, general, horse, letterOfPiece, pawn, pieceOfLetter, red, sideNameOf, squareCount,
} from './squares'

// What `watchGeneral` answers.
const inCheckNow = 1
/** A piece that steps on one of its lines may serve a cannon as screen. */
const screenHarms = 2
/** Outside its palace a general has more kinds of attackers: every move needs a test. */
const outsidePalace = 4

/** Stands for every lie to the general. */
const anywhere = 255

const [blackHash0, blackHash1] = blackToMoveHash
/** Where the files begin in `lines`, behind the ranks. */
const firstFile = 10

const letterCodes = Array.from({ length: 16 }, (_, piece) => letterOfPiece(piece).charCodeAt(0))
const [whiteCode, blackCode] = [...'wb'].map((letter) => letter.charCodeAt(0))
/** Pieces and side to move: letters put together one by one would each leave a text behind. */
const keyCodes = Array<number>(squareCount + 1).fill(0)

// For all boards: thousands of games keep one each.
const scratch: MoveList = new Uint16Array(maxMoves)
/** Apart from `scratch`, which the attack tests write to while moves are collected. */
const ownMoves: MoveList = new Uint16Array(maxMoves)

/** From where a piece of each kind can attack a general. */
const checkingLies = new Uint8Array(8)
checkingLies[chariot] = checkingLies[cannon] = checkingLies[pawn] = onLine
checkingLies[horse] = onHorseJump

/**
 * The fast board: made for searches and for judging. Moves are packed numbers, and every operation that lists
 * moves writes them into the caller's list from `end` on and returns the new end.
 */
export class JudgeBoard {
  readonly pieces = new Int8Array(squareCount)
  /** Identities travel with their pieces; -1 on empty squares. */
  readonly ids = new Int8Array(squareCount).fill(-1)
  /** Red's and black's general, -1 for none. */
  readonly generalSq = new Int8Array(2).fill(-1)
  stm = red
  /** The position as 64 bits for search tables, kept up with every move. */
  readonly hash = new Int32Array(2)

  /** Occupied points of the ten ranks, then of the nine files. */
  private readonly lines = new Uint16Array(firstFile + 9)
  /** Holds the number of the last watch where the piece's leaving could open an attack on the watched general. */
  private readonly shields = new Int32Array(squareCount)
  private watch = 0

  constructor(position?: Position) {
    if (position) this.setPosition(position)
  }

  setPosition({ board, side }: Position): void {
    this.pieces.fill(0)
    this.ids.fill(-1)
    this.generalSq.fill(-1)
    this.lines.fill(0)
    this.hash.fill(0)
    board.forEach((row, y) => row.forEach((letter, x) => {
      if (!letter) return
      const piece = pieceOfLetter(letter)
      if (piece === 0) throw new Error('no piece: ' + letter)
      this.put(piece, 9 * (9 - y) + x)
    }))
    let id = 0
    for (let square = 0; square < squareCount; square++) {
      if (this.pieces[square] !== 0) this.ids[square] = id++
    }
    this.stm = side === 'black' ? black : red
    if (this.stm === black) this.flipSideHash()
  }

  private put(piece: number, square: number): void {
    this.pieces[square] = piece
    if ((piece & 7) === general) this.generalSq[piece >> 3] = square
    this.lines[squareRanks[square]] |= 1 << squareFiles[square]
    this.lines[firstFile + squareFiles[square]] |= 1 << squareRanks[square]
    this.hash[0] ^= pieceHashes[2 * (piece * squareCount + square)]
    this.hash[1] ^= pieceHashes[2 * (piece * squareCount + square) + 1]
  }

  private flipSideHash(): void {
    this.hash[0] ^= blackHash0
    this.hash[1] ^= blackHash1
  }

  position(): Position {
    const letters = Array.from(this.pieces, (piece) => (piece ? letterOfPiece(piece) : ''))
    return { board: Array.from({ length: 10 }, (_, y) => letters.slice(9 * (9 - y), 9 * (10 - y))), side: sideNameOf(this.stm) }
  }

  key(): string {
    for (let square = 0; square < squareCount; square++) keyCodes[square] = letterCodes[this.pieces[square]]
    keyCodes[squareCount] = this.stm === red ? whiteCode : blackCode
    return String.fromCharCode(...keyCodes)
  }

  /** Plays the move without any check; what it returns takes it back. */
  make(move: PackedMove): PackedUndo {
    const from = move & 127
    const to = move >> 7
    const { pieces, ids, generalSq } = this
    const captured = pieces[to]
    const undo = captured | ((ids[to] + 1) << 4)
    const piece = pieces[from]
    const id = ids[from]
    ids[from] = -1
    ids[to] = id
    if ((captured & 7) === general) generalSq[captured >> 3] = -1
    if ((piece & 7) === general) generalSq[piece >> 3] = to
    this.shift(from, to, piece)
    this.updateHash(from, to, piece, captured)
    return undo
  }

  unmake(move: PackedMove, undo: PackedUndo): void {
    const from = move & 127
    const to = move >> 7
    const { pieces, ids, generalSq } = this
    const captured = undo & 15
    const piece = pieces[to]
    const id = ids[to]
    ids[to] = (undo >> 4) - 1
    ids[from] = id
    if ((piece & 7) === general) generalSq[piece >> 3] = from
    if ((captured & 7) === general) generalSq[captured >> 3] = to
    this.shiftBack(from, to, piece, captured)
    this.updateHash(from, to, piece, captured)
  }

  private shift(from: number, to: number, piece: number): void {
    const { pieces, lines } = this
    pieces[from] = 0
    pieces[to] = piece
    lines[squareRanks[from]] &= ~(1 << squareFiles[from])
    lines[firstFile + squareFiles[from]] &= ~(1 << squareRanks[from])
    lines[squareRanks[to]] |= 1 << squareFiles[to]
    lines[firstFile + squareFiles[to]] |= 1 << squareRanks[to]
  }

  private shiftBack(from: number, to: number, piece: number, captured: number): void {
    const { pieces, lines } = this
    pieces[to] = captured
    pieces[from] = piece
    if (captured === 0) {
      lines[squareRanks[to]] &= ~(1 << squareFiles[to])
      lines[firstFile + squareFiles[to]] &= ~(1 << squareRanks[to])
    }
    lines[squareRanks[from]] |= 1 << squareFiles[from]
    lines[firstFile + squareFiles[from]] |= 1 << squareRanks[from]
  }

  private updateHash(from: number, to: number, piece: number, captured: number): void {
    const { hash } = this
    const left = 2 * (piece * squareCount + from)
    const reached = 2 * (piece * squareCount + to)
    const taken = 2 * (captured * squareCount + to)
    hash[0] ^= pieceHashes[left] ^ pieceHashes[reached] ^ pieceHashes[taken] ^ blackHash0
    hash[1] ^= pieceHashes[left + 1] ^ pieceHashes[reached + 1] ^ pieceHashes[taken + 1] ^ blackHash1
    this.stm ^= 1
  }

  /** Lists the side's captures on the square, as moves, whether or not they are legal. */
  attackersTo(square: number, side: number, list: MoveList, end = 0, firstOnly = false): number {
    const { pieces, lines } = this
    const start = end
    const target = square << 7
    const colour = side << 3
    const file = squareFiles[square]
    const rank = squareRanks[square]
    // eight bits a direction: right, left, up, down
    let stops = lineStops[(file << 10) | lines[rank]] | (lineStops[(rank << 10) | lines[firstFile + file]] << 16)
    for (let direction = 0; direction < 4; direction++, stops >>= 8) {
      const first = stops & 15
      if (first === noStop) continue
      const at = direction < 2 ? square - file + first : 9 * first + file
      const piece = pieces[at]
      if (piece === (chariot | colour) || (piece === (general | colour) && this.generalReaches(at, square, side, direction))) {
        list[end++] = at | target
        if (firstOnly) return end
      }
      const second = (stops >> 4) & 15
      if (second === noStop) continue
      const behind = direction < 2 ? square - file + second : 9 * second + file
      if (pieces[behind] === (cannon | colour)) {
        list[end++] = behind | target
        if (firstOnly) return end
      }
    }
    for (let entry = square * stride; horseOrigins[entry] >= 0; entry += 2) {
      const origin = horseOrigins[entry + 1]
      if (pieces[origin] === (horse | colour) && pieces[horseOrigins[entry]] === 0) list[end++] = origin | target
    }
    if (firstOnly && end > start) return end
    const row = (side * squareCount + square) * stride
    for (let entry = row; elephantOrigins[entry] >= 0; entry += 2) {
      const origin = elephantOrigins[entry + 1]
      if (pieces[origin] === (elephant | colour) && pieces[elephantOrigins[entry]] === 0) list[end++] = origin | target
    }
    for (let entry = row; advisorOrigins[entry] >= 0; entry++) {
      const origin = advisorOrigins[entry]
      if (pieces[origin] === (advisor | colour)) list[end++] = origin | target
    }
    for (let entry = row; pawnOrigins[entry] >= 0; entry++) {
      const origin = pawnOrigins[entry]
      if (pieces[origin] === (pawn | colour)) list[end++] = origin | target
    }
    return end
  }

  /** For a general that sees the square along a line: next to it in the palace, or facing the other general. */
  private generalReaches(at: number, square: number, side: number, direction: number): boolean {
    if (direction >= 2 && this.pieces[square] === (general | ((side ^ 1) << 3))) return true
    const step = Math.abs(at - square)
    const palace = side * squareCount
    return (step === 1 || step === 9) && palaceOf[palace + at] === 1 && palaceOf[palace + square] === 1
  }

  isAttacked(square: number, side: number): boolean {
    return this.attackersTo(square, side, scratch, 0, true) > 0
  }

  /** A side without a general is never in check. */
  inCheck(side: number): boolean {
    const square = this.generalSq[side]
    return square >= 0 && this.isAttacked(square, side ^ 1)
  }

  /** Lists the captures of the piece on the square, the enemy general included. */
  attacksFrom(square: number, list: MoveList, end = 0): number {
    return this.destinations(square, true, list, end)
  }

  /** Lists the moves of the piece on the square, which may leave its own general in check but capture none. */
  pseudoMovesFrom(square: number, list: MoveList, end = 0): number {
    return this.destinations(square, false, list, end)
  }

  destinations(square: number, attacksOnly: boolean, list: MoveList, end = 0): number {
    const { pieces } = this
    const piece = pieces[square]
    if (piece === 0) return end
    const side = piece >> 3
    const row = (side * squareCount + square) * stride
    // what a target must not hold: nothing (only attacks) or the enemy general (only moves)
    const barred = attacksOnly ? 0 : general | ((side ^ 1) << 3)
    switch (piece & 7) {
      case chariot:
        return this.slide(square, side, 0, barred, list, end)
      case cannon:
        return this.slide(square, side, 4, barred, list, end)
      case horse:
        return this.leap(horseTargets, square * stride, square, side, barred, list, end)
      case elephant:
        return this.leap(elephantTargets, row, square, side, barred, list, end)
      case advisor:
        return this.step(advisorTargets, row, square, side, barred, list, end)
      case pawn:
        return this.step(pawnTargets, row, square, side, barred, list, end)
      default:
        end = this.step(generalTargets, row, square, side, barred, list, end)
        return attacksOnly ? this.faceGeneral(square, side, list, end) : end
    }
  }

  /** Chariots take the first piece of a line (shift 0), cannons the second (shift 4). */
  private slide(
    square: number, side: number, shift: number, barred: number, list: MoveList, end: number,
  ): number {
    const { pieces, lines } = this
    const file = squareFiles[square]
    const rank = squareRanks[square]
    let stops = lineStops[(file << 10) | lines[rank]] | (lineStops[(rank << 10) | lines[firstFile + file]] << 16)
    for (let direction = 0; direction < 4; direction++, stops >>= 8) {
      const alongRank = direction < 2
      const first = stops & 15
      if (barred !== 0) {
        const step = direction === 0 ? 1 : direction === 1 ? -1 : direction === 2 ? 9 : -9
        const point = alongRank ? file : rank
        const edge = step < 0 ? -1 : alongRank ? 9 : 10
        let room = Math.abs((first === noStop ? edge : first) - point) - 1
        for (let at = square + step; room > 0; room--, at += step) list[end++] = square | (at << 7)
      }
      const stop = (stops >> shift) & 15
      if (stop === noStop) continue
      const at = alongRank ? square - file + stop : 9 * stop + file
      const target = pieces[at]
      if (target >> 3 !== side && target !== barred) list[end++] = square | (at << 7)
    }
    return end
  }

  private leap(
    table: Int8Array, row: number, square: number, side: number, barred: number, list: MoveList, end: number,
  ): number {
    const { pieces } = this
    for (let entry = row; table[entry] >= 0; entry += 2) {
      if (pieces[table[entry]] !== 0) continue
      const at = table[entry + 1]
      const target = pieces[at]
      if ((target === 0 || target >> 3 !== side) && target !== barred) list[end++] = square | (at << 7)
    }
    return end
  }

  private step(
    table: Int8Array, row: number, square: number, side: number, barred: number, list: MoveList, end: number,
  ): number {
    const { pieces } = this
    for (let entry = row; table[entry] >= 0; entry++) {
      const at = table[entry]
      const target = pieces[at]
      if ((target === 0 || target >> 3 !== side) && target !== barred) list[end++] = square | (at << 7)
    }
    return end
  }

  private faceGeneral(square: number, side: number, list: MoveList, end: number): number {
    const file = squareFiles[square]
    const stops = lineStops[(squareRanks[square] << 10) | this.lines[firstFile + file]]
    for (const stop of [stops & 15, (stops >> 8) & 15]) {
      const at = 9 * stop + file
      if (stop !== noStop && this.pieces[at] === (general | ((side ^ 1) << 3))) list[end++] = square | (at << 7)
    }
    return end
  }

  /** Whether the side's general stands in check after the move. */
  private checkedAfter(move: PackedMove, side: number): boolean {
    const from = move & 127
    const to = move >> 7
    const piece = this.pieces[from]
    const captured = this.pieces[to]
    const square = piece === (general | (side << 3)) ? to : this.generalSq[side]
    if (square < 0) return false
    this.shift(from, to, piece)
    const checked = this.isAttacked(square, side ^ 1)
    this.shiftBack(from, to, piece, captured)
    return checked
  }

  /** Whether the origin holds a piece whose move does not leave its own general in check. */
  isLegalMove(move: PackedMove): boolean {
    const piece = this.pieces[move & 127]
    return piece !== 0 && !this.checkedAfter(move, piece >> 3)
  }

  legalMoves(side: number, list: MoveList, end = 0): number {
    return this.collect(side, list, end, false)
  }

  hasLegalMove(side: number): boolean {
    return this.collect(side, ownMoves, 0, true) > 0
  }

  private collect(side: number, list: MoveList, end: number, firstOnly: boolean): number {
    const { pieces, lines } = this
    const ownGeneral = this.generalSq[side]
    const state = this.watchGeneral(side)
    const inCheck = (state & inCheckNow) !== 0
    for (let rank = 0; rank < 10; rank++) {
      for (let points = lines[rank]; points !== 0; points &= points - 1) {
        const square = 9 * rank + 31 - Math.clz32(points & -points)
        if (pieces[square] >> 3 !== side) continue
        const last = this.destinations(square, false, list, end)
        const tested = this.testedLies(square, ownGeneral, state)
        if (tested === 0) end = last
        for (let index = end; index < last; index++) {
          const move = list[index]
          const needsTest = tested === anywhere || (lieToGeneral[ownGeneral * squareCount + (move >> 7)] & tested) !== 0
          if (needsTest ? !this.checkedAfter(move, side) : !inCheck) list[end++] = move
        }
        if (firstOnly && end > 0) return end
      }
    }
    return end
  }

  /** Where a target must lie for the piece's move to need a test: the others leave a check, or its absence, as it is. */
  private testedLies(square: number, ownGeneral: number, state: number): number {
    if (square === ownGeneral || (state & outsidePalace) !== 0 || this.shields[square] === this.watch) return anywhere
    if ((state & inCheckNow) === 0) return (state & screenHarms) !== 0 ? onLine : 0
    const mayBeScreen = (lieToGeneral[ownGeneral * squareCount + square] & onLine) !== 0
    return mayBeScreen ? anywhere : onLine | onDiagonal | onHorseJump
  }

  /**
   * Looks once at all that bears on the side's general, so that most moves need no test of their own: whether it is
   * in check, and which pieces of either side shield it.
   */
  private watchGeneral(side: number): number {
    const { pieces, lines, shields } = this
    const square = this.generalSq[side]
    const watch = (this.watch + 1) | 0
    this.watch = watch
    if (square < 0) return 0
    if (palaceOf[side * squareCount + square] === 0) return outsidePalace | (this.inCheck(side) ? inCheckNow : 0)
    const colour = (side ^ 1) << 3
    const file = squareFiles[square]
    const rank = squareRanks[square]
    const rankStops = lineStops[(file << 10) | lines[rank]]
    const fileStops = lineStops[(rank << 10) | lines[firstFile + file]]
    let state = 0
    for (let direction = 0, stops = rankStops | (fileStops << 16); direction < 4; direction++, stops >>= 8) {
      const first = stops & 15
      if (first === noStop) continue
      const alongRank = direction < 2
      const start = alongRank ? square - file : file
      const step = alongRank ? 1 : 9
      const facing = alongRank ? chariot | colour : general | colour
      const firstAt = start + step * first
      const firstPiece = pieces[firstAt]
      if (firstPiece === (chariot | colour) || firstPiece === facing) state |= inCheckNow
      if (firstPiece === (cannon | colour)) state |= screenHarms
      const second = (stops >> 4) & 15
      if (second === noStop) continue
      const secondAt = start + step * second
      const secondPiece = pieces[secondAt]
      if (secondPiece === (cannon | colour)) state |= inCheckNow
      if (secondPiece === (chariot | colour) || secondPiece === facing) shields[firstAt] = watch
      const beyond = lineStops[(second << 10) | (alongRank ? lines[rank] : lines[firstFile + file])]
      const third = (direction & 1 ? beyond >> 8 : beyond) & 15
      if (third !== noStop && pieces[start + step * third] === (cannon | colour)) {
        shields[firstAt] = watch
        shields[secondAt] = watch
      }
    }
    for (let entry = square * stride; horseOrigins[entry] >= 0; entry += 2) {
      if (pieces[horseOrigins[entry + 1]] !== (horse | colour)) continue
      const leg = horseOrigins[entry]
      if (pieces[leg] === 0) state |= inCheckNow
      else shields[leg] = watch
    }
    for (let entry = ((side ^ 1) * squareCount + square) * stride; pawnOrigins[entry] >= 0; entry++) {
      if (pieces[pawnOrigins[entry]] === (pawn | colour)) state |= inCheckNow
    }
    return state
  }

  /** Whether the move puts the other side's general in check. */
  givesCheck(move: PackedMove): boolean {
    return this.checkedAfter(move, (this.pieces[move & 127] >> 3) ^ 1)
  }

  /** The legal moves that give check, in the order of `legalMoves`. */
  checkingMoves(side: number, list: MoveList, end = 0): number {
    const { pieces, lines, shields } = this
    const target = this.generalSq[side ^ 1]
    if (target < 0) return end
    const state = this.watchGeneral(side ^ 1)
    const { watch } = this
    const lies = target * squareCount
    const testAll = (state & (inCheckNow | outsidePalace)) !== 0
    const screens = (state & screenHarms) !== 0 ? onLine : 0
    for (let rank = 0; rank < 10; rank++) {
      for (let points = lines[rank]; points !== 0; points &= points - 1) {
        const square = 9 * rank + 31 - Math.clz32(points & -points)
        const piece = pieces[square]
        if (piece >> 3 !== side) continue
        const uncovers = testAll || shields[square] === watch
        const reach = screens | checkingLies[piece & 7]
        if (!uncovers && reach === 0) continue
        const last = this.destinations(square, false, list, end)
        for (let index = end; index < last; index++) {
          const move = list[index]
          if (!uncovers && (lieToGeneral[lies + (move >> 7)] & reach) === 0) continue
          if (this.checkedAfter(move, side ^ 1) && !this.checkedAfter(move, side)) list[end++] = move
        }
      }
    }
    return end
  }
}
