/*
 * Checks the reading of a board from a photo at three depths: the repair of the generals, the
 * parsing of a raw reply, and the whole exchange with the service. For the last, dialogs and image
 * reading are mocked and fetch is stubbed. Replies are taken from `answers` in the order of the
 * requests, so a test fills that queue before it starts, while `asked` and `toasts` record what
 * was sent and shown.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { formatFenBoard, parseFenBoard, startBoardFen } from '@/rules/fen'
import { startPosition } from '@/rules/position'
import { BoardRecognition } from './board-recognition'
import { parseRecognitionReply } from './recognition-reply'
import { repairGenerals } from './recognized-generals'

/**
 * vi.mock is moved above the imports, so the list that its factory uses has to be created just as
 * early.
 */
const toasts = vi.hoisted((): string[] => [])
vi.mock('@/kit/dialogs', () => ({ toast: (text: string) => toasts.push(text), showLoading() {}, hideLoading() {} }))
vi.mock('@/kit/files/images', () => ({ readImageAsJpeg: async () => ({ blob: new Blob(['photo']), address: 'data:photo' }) }))

describe('the generals of a photo', () => {
  const figures = (change: (row: number[], y: number) => void = () => {}) => (board: string) =>
    board.split('/').map((text, y) => {
      // Digits become that many blanks, so 3K5 gives nine cells: 0.5 at index 3 and 0 elsewhere.
      // `change` can then raise one, as to 0.9 for the surer general.
      const row = [...text.replace(/\d/g, (digit) => ' '.repeat(Number(digit)))].map((piece) => (piece === ' ' ? 0 : 0.5))
      change(row, y)
      return row
    })
  it.for<[string, string, string, ReturnType<typeof figures>?]>([
    ['the one in the other palace is the other side’s', '9/4K4/9/9/9/9/9/9/4K4/9', '9/4k4/9/9/9/9/9/9/4K4/9'],
    ['the surer of two stays', '4k4/9/9/9/9/9/9/9/4K4/3K5', '4k4/9/9/9/9/9/9/9/9/3K5', figures((row, y) => y === 9 && (row[3] = 0.9))],
    ['the nearer to home of two equals stays', '4k4/9/9/9/9/9/9/9/3K5/3K5', '4k4/9/9/9/9/9/9/9/9/3K5'],
    ['a missing one takes its place', '4r4/9/9/9/9/9/9/9/9/4K4', '4k4/9/9/9/9/9/9/9/9/4K4'],
    ['but not the other’s', '4K4/9/9/9/9/9/9/9/9/9', '4K4/9/9/9/9/9/9/9/9/9'],
  ])('%s', ([, board, repaired, confidence]) => {
    expect(formatFenBoard(repairGenerals(parseFenBoard(board), confidence?.(board), false))).toBe(repaired)
  })
})

it('reads the answers of the service', () => {
  expect(parseRecognitionReply({ data: { fen: startBoardFen, perspective: 'B', id: 7 } })).toEqual({ ok: true, position: { ...startPosition, side: 'black' }, reverse: true, id: '7' })
  // Two rows make no whole board, and the second text has ten rows but one general. Both still
  // count as read, with no position.
  for (const fen of ['4K4/9', '4K4/9/9/9/9/9/9/9/9/9']) expect(parseRecognitionReply({ data: { fen } })).toMatchObject({ ok: true, position: null })
  expect(parseRecognitionReply({ code: 500, msg: 'corners_lt_3', data: { saved_image: 'a' } })).toEqual({ ok: false, error: '', savedImage: 'a' })
  for (const reply of [{ code: 500, msg: 'corners_lt_3' }, { code: 404 }, null]) expect(parseRecognitionReply(reply)).toEqual({ ok: false, error: '无法在图片中识别到棋盘' })
  expect(parseRecognitionReply({ errno: 1, message: '服务繁忙，请稍后重试', data: null })).toEqual({ ok: false, error: '服务繁忙，请稍后重试' })
})

describe('the photo of a board', () => {
  const asked: string[] = []
  let answers: (() => Response)[] = []
  const wantsCorners = () => Response.json({ code: 500, msg: 'corners_lt_3', data: { saved_image: 'kept' } })
  const position = () => Response.json({ code: 200, data: { fen: startBoardFen } })
  const corners = [[1.4, 2], [3, 4], [5, 6], [7, 8]] as const
  const open = () => new BoardRecognition({ bases: () => ['/main', '/spare'], uid: () => '12', pick: async () => [new Blob()] })

  beforeEach(() => {
    toasts.length = 0
    asked.length = 0
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    vi.stubGlobal('fetch', async (url: string, { body }: RequestInit) => {
      // The corners go as a string of form fields, logged here in decoded form; the photo goes as
      // FormData, so just its address is logged.
      asked.push(typeof body === 'string' ? `${url} ${decodeURIComponent(body)}` : url)
      return answers.shift()?.()
    })
  })
  afterEach(() => vi.unstubAllGlobals())

  it('goes to the spare address when the usual one is down, and the corners follow it there', async () => {
    answers = [() => new Response('', { status: 502 }), wantsCorners, () => new Response('no json'), position]
    const recognition = open()
    // Not awaited yet: the promise stays open until the corners settle the question, and awaiting
    // it here would hang.
    const read = recognition.readPosition()
    await expect.poll(() => recognition.question).toEqual({ open: true, image: 'data:photo', savedImage: 'kept' })
    // The reply to this isn't JSON, which counts as a lost connection: the question stays open and
    // the same corners can be sent again, still to /spare, which answered last.
    await recognition.submitCorners(corners)
    expect([recognition.question.open, toasts]).toEqual([true, ['识别响应解析失败']])
    await recognition.submitCorners(corners)
    expect(await read).toMatchObject({ ok: true, position: startPosition })
    expect(recognition.question.open).toBe(false)
    expect(asked.slice(0, 3)).toEqual(['/main/recognize?uid=12', '/spare/recognize?uid=12', '/spare/recognize_corners image_path=kept&corners=[[1,2],[3,4],[5,6],[7,8]]&uid=12'])
  })

  it('takes a refusal for an answer, and ends the question when the corners don’t help or aren’t given', async () => {
    // A 404 is below 500, so its body is parsed and taken as a refusal, and /spare isn't asked.
    answers = [() => Response.json({}, { status: 404 })]
    expect(await open().readPosition()).toBeNull()
    expect([asked, toasts]).toEqual([['/main/recognize?uid=12'], ['无法在图片中识别到棋盘']])

    answers = [wantsCorners, () => Response.json({})]
    const recognition = open()
    const read = recognition.readPosition()
    await expect.poll(() => recognition.question.open).toBe(true)
    await recognition.submitCorners(corners)
    expect([await read, recognition.question.open, toasts.at(-1)]).toEqual([null, false, '仍未识别成功，请正对棋盘从上方重拍一张'])
  })

  it('asks nothing of a user who has given the reading up', async () => {
    let answer = (_reply: Response): void => {}
    vi.stubGlobal('fetch', () => new Promise<Response>((resolve) => (answer = resolve)))
    const recognition = open()
    const read = recognition.readPosition()
    await expect.poll(() => recognition.reading.value).toBe(true)
    // The cancelled reading drops the reply that comes next, so no question opens although that
    // reply wants corners.
    recognition.giveUp()
    answer(wantsCorners())
    expect([await read, recognition.reading.value, recognition.question.open]).toEqual([null, false, false])
  })
})
