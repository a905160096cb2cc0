/*
 * Tests the reading of photos from end to end: boards are drawn pixel by pixel, photographed into
 * JPEG data and posted to a started service, next to pictures stored beside the tests. The drawing
 * helpers take a FEN board and answer a picture, to which photograph adds turn, slant, uneven
 * light and compression. For drawn boards the FEN that was drawn is mostly the expected answer,
 * too. The service keeps a photo under saved_image, so a test has to send one before it can show
 * its corners.
 */
import { readFileSync } from 'node:fs'
import path from 'node:path'
import { encode } from 'jpeg-js'
import { PNG } from 'pngjs'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { boardAtlases, type Rectangle } from '@/board/drawing/atlas-frames'
import { scene } from '@/board/geometry'
import { pieceSide, rotateBoard } from '@/rules/board'
import { formatFenBoard, parseFenBoard, startBoardFen } from '@/rules/fen'
import { startService, type TestService } from '../testing/start'
import { letterSize, otherPieces } from './letter-sheet'
import type { Picture } from './picture'

const art = (name: string): Picture => PNG.sync.read(readFileSync(path.join(import.meta.dirname, `../../public/static/chess-velk/${name}.png`)))
const [ground, atlas] = [art('board'), art('atlas/chess')]
/**
 * Relies on the order of the atlas: the blank disc first, then the letters in the order of
 * rncbapkRNCBAPK, by which drawBoard picks them.
 */
const [body, ...labels]: Rectangle[] = Object.values(boardAtlases.chess)

/** The colour between four pixels, with its strength. It is the same array each time: photos have millions of them. */
const colour = [0, 0, 0, 0]
function colourAt({ width, height, data }: Picture, x: number, y: number): number[] {
  const left = Math.floor(x)
  const top = Math.floor(y)
  // Outside, and in the last column and row, which have no further neighbour to mix with,
  // everything is 0; photograph takes that strength of 0 for the table.
  if (left < 0 || top < 0 || left >= width - 1 || top >= height - 1) return colour.fill(0)
  const part = x - left
  const below = y - top
  const at = 4 * (top * width + left)
  const under = at + 4 * width
  for (let channel = 0; channel < 4; channel++) {
    // Nearer pixels weigh more: at x = 2.25, column 2 counts 0.75 and column 3 counts 0.25. The
    // two rows are then mixed in the same way.
    const above = data[at + channel]! * (1 - part) + data[at + 4 + channel]! * part
    colour[channel] = above * (1 - below) + (data[under + channel]! * (1 - part) + data[under + 4 + channel]! * part) * below
  }
  return colour
}

/** The app's board, as the board's own code draws it. */
function drawBoard(board: string): Picture {
  // A copy, as the ground is shared by all drawings and the pieces are painted into it.
  const picture = { width: ground.width, height: ground.height, data: Uint8Array.from(ground.data) }
  const scale = 0.57
  // Goes through the pixels of the target and looks up where each comes from, so that shrinking
  // leaves no holes.
  const put = ([x, y, width, height]: Rectangle, left: number, top: number): void => {
    for (let row = Math.ceil(top); row < top + height * scale; row++) {
      for (let column = Math.ceil(left); column < left + width * scale; column++) {
        const [red, green, blue, alpha = 0] = colourAt(atlas, x + (column - left) / scale, y + (row - top) / scale)
        const at = 4 * (row * picture.width + column)
        // Mixes by strength: 200 laid over 100 with a strength of 51 gives (100 * 204 + 200 * 51)
        // / 255 = 120.
        for (const [channel, value = 0] of [red, green, blue].entries()) picture.data[at + channel] = (picture.data[at + channel]! * (255 - alpha) + value * alpha) / 255
      }
    }
  }
  parseFenBoard(board).forEach((row, y) => row.forEach((piece, x) => {
    if (!piece) return
    const [left, top] = [scene.left + scene.cell * x, scene.top + scene.cell * y]
    // The disc goes first, or it would hide the letter; both are centred in the cell.
    put(body!, left + (scene.cell - 128 * scale) / 2, top + (scene.cell - 132 * scale) / 2)
    put(labels['rncbapkRNCBAPK'.indexOf(piece)]!, left + (scene.cell - 99 * scale) / 2, top + (scene.cell - 113 * scale) / 2)
  }))
  return picture
}

/** Coloured pieces of another make. */
function drawWhiteLetters(board: string): Picture {
  const picture = { width: ground.width, height: ground.height, data: Uint8Array.from(ground.data) }
  const sheet = PNG.sync.read(readFileSync(path.join(import.meta.dirname, 'letters.png')))
  parseFenBoard(board).forEach((row, y) => row.forEach((piece, x) => {
    if (!piece) return
    const disc = pieceSide(piece) === 'red' ? [190, 40, 40] : [30, 70, 60]
    // The first entry that names the piece decides: r and R share column 0, while K is first found
    // at 17, which is pixel 17 * 24 = 408.
    const column = otherPieces.findIndex(([, pieces]) => pieces.includes(piece)) * letterSize
    const [middleX, middleY, radius] = [scene.left + scene.cell * (x + 0.5), scene.top + scene.cell * (y + 0.5), scene.cell * 0.43]
    for (let down = Math.ceil(-radius); down < radius; down++) {
      for (let right = Math.ceil(-radius); right < radius; right++) {
        if (right * right + down * down > radius * radius) continue
        // The letter's square spans 0.6 of a cell: the middle of the disc falls on 0.5 * 24 = 12,
        // and 0.3 of a cell to the right on 24, which is already outside.
        const [u, v] = [right, down].map((away) => Math.round((away / scene.cell / 0.6 + 0.5) * letterSize)) as [number, number]
        const isInside = u >= 0 && v >= 0 && u < letterSize && v < letterSize
        // Row 3 of the sheet holds the last of the other fonts, as row 0 is for the app's own
        // letters.
        const ink = isInside ? sheet.data[4 * ((3 * letterSize + v) * sheet.width + column + u)]! / 255 : 0
        // Without ink the disc's colour stays, with full ink it becomes 245. Three values are
        // written, so the fourth byte of the pixel is left as it was.
        picture.data.set(disc.map((value) => value + (245 - value) * ink), 4 * (Math.round(middleY + down) * picture.width + Math.round(middleX + right)))
      }
    }
  }))
  return picture
}

/** The end of an arrow, as an analysis lays it over a piece. */
function cover(picture: Picture, file: number, row: number): Picture {
  // Paints into the picture it is given, so that has to be a fresh drawing.
  const [left, top] = [scene.left + scene.cell * (file + 0.5), scene.top + scene.cell * (row + 0.5)]
  for (let y = -15; y <= 15; y++) {
    for (let x = -15; x <= 15; x++) {
      if (x * x + y * y <= 225) picture.data.set([224, 32, 32], 4 * (Math.round(top + y) * picture.width + Math.round(left + x)))
    }
  }
  return picture
}

/**
 * An empty shot is a photo of 850 by 980 pixels from straight above.
 */
interface Shot {
  scale?: number
  /** Degrees. */
  turn?: number
  /** How much nearer the lower edge is than the upper one. */
  slant?: number
}

/** A photo of it: dark on one side, with some table around it. */
function photograph(board: Picture, { scale = 1, turn = 0, slant = 0 }: Shot): Buffer {
  const [width, height] = [Math.round(850 * scale), Math.round(980 * scale)]
  const data = Buffer.alloc(4 * width * height)
  const [cos, sin] = [Math.cos((turn * Math.PI) / 180), Math.sin((turn * Math.PI) / 180)]
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      // With a slant of 0.5 the top row gets 1 / 0.75 = 1.33 and the bottom nearly 1 / 1.25 = 0.8:
      // a step in the photo covers more of the board at the top, which therefore looks smaller
      // there.
      const depth = 1 / (1 + slant * (y / height - 0.5))
      const [right, down] = [((x - width / 2) / scale) * depth, ((y - height / 2) / scale) * depth]
      // Turns the photo's pixel back onto the board, around the middle of both, so that every
      // pixel of the photo gets a colour.
      const [red = 0, green = 0, blue = 0, alpha] = colourAt(board, right * cos + down * sin + board.width / 2, down * cos - right * sin + board.height / 2)
      // From 0.55 at the left edge to almost 1.05 at the right, hence the cap at 255 below.
      const light = 0.55 + (0.5 * x) / width
      data.set((alpha ? [red, green, blue] : [110, 100, 90]).map((value) => Math.min(255, value * light)), 4 * (y * width + x))
    }
  }
  return encode({ width, height, data }, 60).data
}

let service: TestService
beforeAll(async () => {
  // A busy machine takes longer than the app waits.
  service = await startService({ photoTime: 60_000 })
})
afterAll(() => service.close())

interface Reply {
  code: number
  msg: string
  data: { fen?: string; perspective?: string; saved_image?: string; id?: string; confidence_matrix?: number[][] }
}

/** While a photo is drawn here, the service gives up a connection that waits for the next one. */
const once = { connection: 'close' }

/**
 * Without an address the header is left out, and uid 0 stands for a visitor.
 */
async function send(photo: Uint8Array<ArrayBuffer>, from = '', uid = 0): Promise<Reply> {
  const form = new FormData()
  form.set('image', new Blob([photo]), 'photo.jpg')
  return (await fetch(`${service.url}/ocr/recognize?uid=${uid}`, { method: 'POST', body: form, headers: { ...once, ...(from && { 'X-Forwarded-For': from }) } })).json() as Promise<Reply>
}

/**
 * Uses the other base, /ocr2, so that both are covered by these tests.
 */
async function showCorners(image_path: string, corners: unknown): Promise<Reply> {
  const body = new URLSearchParams({ image_path, corners: JSON.stringify(corners) })
  return (await fetch(`${service.url}/ocr2/recognize_corners`, { method: 'POST', body, headers: once })).json() as Promise<Reply>
}

const middleGame = 'r2akab2/4n4/2n1b2c1/p1p1p3p/5rP2/2P6/P3P3P/1CN1C1N2/4A3R/R1B1KAB2'

// The turns stay within the 5 degrees that findGrid tries; -2.6 lies between two of its steps,
// -2.75 and -2.5.
it.for<[string, string, Shot]>([
  ['as it is', startBoardFen, {}],
  ['small and turned', middleGame, { scale: 0.62, turn: 3 }],
  ['large and turned the other way', middleGame, { scale: 1.25, turn: -2.6 }],
  ['narrower than a phone', middleGame, { scale: 0.39 }],
  ['with two pieces', '4k4/9/9/9/9/9/9/9/9/3K5', { scale: 0.8, turn: 1.3 }],
])('reads every point of the app’s own board: %s', async ([, board, shot]) => {
  const { data } = await send(Buffer.from(photograph(drawBoard(board), shot)))
  expect([data.fen, data.perspective]).toEqual([board, 'w'])
  // Puts a P wherever the confidence isn't 0, so the matrix must be 0 at exactly the empty points.
  const seen = formatFenBoard(parseFenBoard(board).map((row, y) => row.map((_, x) => (data.confidence_matrix?.[y]?.[x] ? 'P' : ''))))
  expect(seen).toBe(board.replace(/[a-z]/gi, 'P'))
})

it('reads the other pieces of the app’s own board when an arrow covers a general', async () => {
  const { data } = await send(Buffer.from(photograph(cover(drawBoard(middleGame), 4, 9), {})))
  // The hidden K becomes one more empty point: R1B1KAB2 turns into R1B2AB2.
  expect(data.fen).toBe(middleGame.replace('1KA', '2A'))
})

it('takes a small blurred chariot for no elephant, which could never stand there', async () => {
  const { data } = await send(readFileSync(path.join(import.meta.dirname, 'phone-screen.jpg')))
  // Describes the stored picture, so the two have to be changed together.
  expect(data.fen).toBe('2baka1r1/9/4b1nc1/1R2p1R1p/p1p6/6P2/P1n1P3P/N1C3N2/9/2BAKAB2')
})

it('reads a common board of another make', async () => {
  const { data } = await send(readFileSync(path.join(import.meta.dirname, 'common-board.jpg')))
  expect(data.fen).toBe('1nbakBbnr/9/1c5c1/p1p3p2/9/9/1pP1P1P2/1C5Pp/9/1N1AKABN1')
})

it('reads everybody’s photos in turn, however many one sends', async () => {
  const photo = readFileSync(path.join(import.meta.dirname, 'common-board.jpg'))
  const order: string[] = []
  const read = (from: string, uid = 0) => send(photo, from, uid).then(({ code }) => order.push(`${from} ${code}`))
  // Has to be connected before his photo is sent, or askerOf would count him among the visitors of
  // his address.
  await service.client().enterAs(1001)
  const many = Array.from({ length: 5 }, () => read(''))
  await Promise.race(many)
  await Promise.all([read('10.0.0.2'), read('', 1001)])
  // When both latecomers are done, at most three of the five may be. First come, first served
  // would make it 7.
  expect(order.length).toBeLessThan(6)
  await Promise.all(many)
  expect(order.filter((entry) => entry.endsWith(' 200'))).toHaveLength(7)
})

it('reads white letters on coloured pieces', async () => {
  expect((await send(Buffer.from(photograph(drawWhiteLetters(middleGame), { turn: 1 })))).data.fen).toBe(middleGame)
})

it('reads a slanted photo of pieces that were laid down by hand, once somebody has shown its corners', async () => {
  const { msg, data } = await send(readFileSync(path.join(import.meta.dirname, 'slanted-board.jpg')))
  expect(msg).toBe('corners_lt_3')
  const shown = await showCorners(data.saved_image ?? '', [[164, 312], [824, 334], [863, 1065], [53, 1014]])
  expect(shown.data.fen).toBe('1Cba1abn1/r2k3r1/1c3C3/p1p1p1c1p/9/2P3p2/P3P1P1P/N3B4/7R1/R2AKABN1')
  // Well-formed points that miss the board: the photo is found, so the answer is 500 and not 404.
  const beside = [[48, 64], [912, 128], [864, 768], [96, 640]]
  expect(await showCorners(data.saved_image ?? '', beside)).toMatchObject({ code: 500, msg: 'corners_lt_3' })
})

it('says from which side a board was seen', async () => {
  // The reply gives the position the usual way up again; only perspective tells that it was seen
  // from the other side.
  const turned = formatFenBoard(rotateBoard(parseFenBoard(middleGame)))
  expect((await send(Buffer.from(photograph(drawBoard(turned), {})))).data).toMatchObject({ fen: middleGame, perspective: 'b' })
})

it('asks for the corners of a board that it can’t find, and refuses what it can’t use', async () => {
  const { code, msg, data } = await send(Buffer.from(photograph(drawBoard(middleGame), { slant: 0.5 })))
  expect([code, msg]).toEqual([500, 'corners_lt_3'])
  // The outermost points, within a finger's breadth.
  const corner = (x: number, y: number) => {
    // Solves the slant of photograph for the place in the photo: the board's (672, 761) lands on
    // (804, 910), and the shift by 4 pixels makes it (808, 906).
    const down = (y - 415) / (1 - (0.5 * (y - 415)) / 980)
    return [Math.round(425 + (x - 360) * (1 + (0.5 * down) / 980)) + 4, Math.round(490 + down) - 4]
  }
  // Deliberately out of order, as gridAt sorts them by angle.
  const corners = [corner(672, 761), corner(48, 59), corner(672, 59), corner(48, 761)]
  expect((await showCorners(data.saved_image ?? '', corners)).data.fen).toBe(middleGame)
  for (const name of ['', '../database.sqlite', `${data.saved_image}x`]) expect(await showCorners(name, corners)).toMatchObject({ code: 404 })
  // The photo exists, but a single corner is refused before it is looked up.
  expect(await showCorners(data.saved_image ?? '', [[1, 2]])).toMatchObject({ code: 404 })
  // Four equal points, then four on one line: neither encloses an area, so no board may come of
  // them.
  for (const x of [0, 90]) expect((await showCorners(data.saved_image ?? '', [0, 1, 2, 3].map((at) => [50 + at * x, 50]))).code).toBeGreaterThan(400)
  expect(await send(Buffer.from('no picture'))).toMatchObject({ code: 400 })
})
