import { record } from '@/core/json'
import { repairRecognizedGenerals, type Perspective } from './recognized-generals'

export type RecognitionResult =
  /** `fen` has the side behind it that the photo was taken from. */
  | { ok: true; fen: string; perspective: Perspective; reverse: boolean; id: string }
  /** `transportFail`: another address may answer. `savedImage`: the corners of the board are wanted. */
  | { ok: false; error: string; transportFail?: boolean; savedImage?: string }

function text(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value).trim() : ''
}

export function parseRecognitionReply(reply: unknown): RecognitionResult {
  const { code, msg, data } = record(reply)
  const { fen, saved_image: saved, perspective: seenFrom, confidence_matrix: confidence, id } = record(data)
  const seen = text(fen)
  const savedImage = text(saved)
  if (!seen) {
    const wantsCorners = Number(code) === 500 && text(msg).includes('corners_lt_3') && savedImage !== ''
    return wantsCorners ? { ok: false, error: '', savedImage } : { ok: false, error: '无法在图片中识别到棋盘' }
  }
  const perspective = text(seenFrom).toLowerCase().includes('b') ? 'b' : 'w'
  const { boardPart } = repairRecognizedGenerals(seen, confidence, perspective)
  return { ok: true, fen: `${boardPart} ${perspective}`, perspective, reverse: perspective === 'b', id: text(id) }
}
