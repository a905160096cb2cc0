import { record } from '@/core/json'
import type { Position } from '@/rules/position'
import { hasGenerals, readWholeBoard } from '@/rules/position-text'
import { repairGenerals } from './recognized-generals'

export type RecognitionResult =
  /** Whoever took the photo is to move; `position` is null when what was read can't be one. */
  | { ok: true; position: Position | null; reverse: boolean; id: string }
  /** `transportFail`: another address may answer. `savedImage`: the corners of the board are wanted. */
  | { ok: false; error: string; transportFail?: boolean; savedImage?: string }

function text(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value).trim() : ''
}

export function parseRecognitionReply(reply: unknown): RecognitionResult {
  const { code, msg, data, message } = record(reply)
  const { fen, saved_image: saved, perspective: seenFrom, confidence_matrix: confidence, id } = record(data)
  const seen = text(fen)
  const savedImage = text(saved)
  if (!seen) {
    const wantsCorners = Number(code) === 500 && text(msg).includes('corners_lt_3') && savedImage !== ''
    if (wantsCorners) return { ok: false, error: '', savedImage }
    // A service that couldn't read at all says so in the words of its other refusals.
    return { ok: false, error: text(message) || '无法在图片中识别到棋盘' }
  }
  const reverse = text(seenFrom).toLowerCase().includes('b')
  const read = readWholeBoard(seen)
  const board = read && repairGenerals(read, confidence, reverse)
  return { ok: true, position: board && hasGenerals(board) ? { board, side: reverse ? 'black' : 'red' } : null, reverse, id: text(id) }
}
