import type { JudgeBoard } from '../../src/rules/judge/judge-board'
import { maxMoves } from '../../src/rules/judge/packed-move'
import { ProofTable } from './proof-table'
import { SearchLine } from './search-line'

const infinite = 1_000_000_000
const room = 26 * 130

/** Doubt about an answer without check: the attacker then has many moves, and each must be refuted. */
const quietDoubt = 25

/** A quiet move is a less likely way to win than a check with as many answers. */
const quietMoveFactor = 10

/** More moves than any line has: what is true then is true for ever. */
const ever = 60

/**
 * Can the side to move force a win, by mate or stalemate, within some moves? A depth-first proof-number search that
 * counts down the attacker's moves; one that runs out of nodes answers undefined.
 */
export class WinSearch {
  private nodes = 0
  private nodeLimit = 0
  /** Proof and disproof number of the position looked at last. */
  private proof = 0
  private disproof = 0
  private readonly table = new ProofTable()
  private readonly moves = new Uint16Array(room + maxMoves)
  private readonly proofs = new Int32Array(room)
  private readonly disproofs = new Int32Array(room)

  canWin(board: JudgeBoard, movesLeft: number, nodeLimit = 1_000_000): boolean | undefined {
    return movesLeft > 0 && this.search(new SearchLine(board, board.stm), movesLeft, nodeLimit)
  }

  /** The same question after a move of the attacker, with the defender to answer. */
  isLost(board: JudgeBoard, movesLeft: number, nodeLimit = 1_000_000): boolean | undefined {
    return this.search(new SearchLine(board, board.stm ^ 1), movesLeft, nodeLimit)
  }

  private search(line: SearchLine, movesLeft: number, nodeLimit: number): boolean | undefined {
    this.nodes = 0
    this.nodeLimit = nodeLimit
    this.table.startSearch()
    this.assess(line, movesLeft, 0)
    if (this.proof !== 0 && this.disproof !== 0) this.expand(line, movesLeft, 0, infinite, infinite)
    return this.proof === 0 ? true : this.disproof === 0 ? false : undefined
  }

  private decide(won: boolean): void {
    this.proof = won ? 0 : infinite
    this.disproof = won ? infinite : 0
  }

  /** First numbers of a position, or those found before. */
  private assess(line: SearchLine, movesLeft: number, start: number): void {
    if (line.isPerpetualCheck()) {
      this.decide(true)
      return
    }
    if (this.table.find(line.key, movesLeft)) {
      this.proof = this.table.proof
      this.disproof = this.table.disproof
      return
    }
    if (line.board.stm === line.attacker) this.assessAttack(line, movesLeft, start)
    else this.assessDefence(line, movesLeft, start)
  }

  private assessAttack(line: SearchLine, movesLeft: number, start: number): void {
    const { board } = line
    const mates = this.matesAtOnce(board, start)
    if (mates || movesLeft === 1) {
      this.decide(mates || this.stalematesAtOnce(board, start) || (line.checked && this.repeatsAtOnce(line, start)))
      this.table.store(line.key, 1, this.proof, this.disproof, 0)
      return
    }
    this.proof = 1
    this.disproof = line.checked ? board.legalMoves(board.stm, this.moves, start) - start : quietDoubt
    if (this.disproof === 0) this.decide(false)
  }

  private assessDefence(line: SearchLine, movesLeft: number, start: number): void {
    const { board } = line
    if (movesLeft === 0) {
      this.decide(!board.hasLegalMove(board.stm))
      return
    }
    if (this.matesAtOnce(board, start)) {
      this.decide(false)
      this.table.store(line.key, ever, this.proof, this.disproof, 0)
      return
    }
    const answers = board.legalMoves(board.stm, this.moves, start) - start
    if (answers === 0) {
      this.decide(true)
    } else {
      this.proof = board.inCheck(board.stm) ? answers : quietMoveFactor * answers
      this.disproof = 1
      this.table.store(line.key, movesLeft, this.proof, this.disproof, 0)
    }
  }

  private matesAtOnce(board: JudgeBoard, start: number): boolean {
    return this.endsAtOnce(board, start, board.checkingMoves(board.stm, this.moves, start))
  }

  private stalematesAtOnce(board: JudgeBoard, start: number): boolean {
    return this.endsAtOnce(board, start, board.legalMoves(board.stm, this.moves, start))
  }

  /** Whether a last move can bring back a position of the defender's run of checks. */
  private repeatsAtOnce(line: SearchLine, start: number): boolean {
    const end = line.board.legalMoves(line.attacker, this.moves, start)
    return this.moves.subarray(start, end).some((move) => {
      line.play(move)
      const repeats = line.isPerpetualCheck()
      line.takeBack()
      return repeats
    })
  }

  private endsAtOnce(board: JudgeBoard, start: number, end: number): boolean {
    for (let index = start; index < end; index++) {
      const move = this.moves[index]
      const undo = board.make(move)
      const answered = board.hasLegalMove(board.stm)
      board.unmake(move, undo)
      if (!answered) return true
    }
    return false
  }

  private expand(line: SearchLine, movesLeft: number, start: number, proofLimit: number, disproofLimit: number): void {
    const { moves, proofs, disproofs } = this
    const { board } = line
    const attacking = board.stm === line.attacker
    const left = attacking ? movesLeft - 1 : movesLeft
    // the side to move needs one good move: the least of these; the other side must answer all: the sum of those
    const needs = attacking ? proofs : disproofs
    const doubts = attacking ? disproofs : proofs
    const needLimit = attacking ? proofLimit : disproofLimit
    const doubtLimit = attacking ? disproofLimit : proofLimit
    const before = this.nodes++
    const end = board.legalMoves(board.stm, moves, start)
    for (let index = start; index < end; index++) {
      line.play(moves[index])
      this.assess(line, left, end)
      line.takeBack()
      proofs[index] = this.proof
      disproofs[index] = this.disproof
      if (needs[index] === 0) break
    }
    for (;;) {
      let best = start
      let need = infinite
      let second = infinite
      let doubt = 0
      for (let index = start; index < end && need > 0; index++) {
        doubt += doubts[index]
        if (needs[index] < need) {
          second = need
          need = needs[index]
          best = index
        } else if (needs[index] < second) {
          second = needs[index]
        }
      }
      doubt = need === 0 ? infinite : Math.min(doubt, infinite)
      if (need === 0 || doubt === 0 || need >= needLimit || doubt >= doubtLimit || this.nodes >= this.nodeLimit) {
        this.proof = attacking ? need : doubt
        this.disproof = attacking ? doubt : need
        this.table.store(line.key, movesLeft, this.proof, this.disproof, this.nodes - before)
        return
      }
      const childNeed = Math.min(needLimit, 2 * second + 1)
      const childDoubt = doubtLimit - doubt + doubts[best]
      line.play(moves[best])
      this.expand(line, left, end, attacking ? childNeed : childDoubt, attacking ? childDoubt : childNeed)
      line.takeBack()
      proofs[best] = this.proof
      disproofs[best] = this.disproof
    }
  }
}
