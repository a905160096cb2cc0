/*
 * Answers the web calls that turn a photo of a board into a position. A photo goes from the
 * multipart form to the reader, and replyTo makes the reply and notes the board that was read. A
 * picture in which no board is found is kept under a name, so that a second call can send its
 * corners without the photo. A last call notes the position the user settled on. Both reading
 * calls first pass the same check of queue and hourly count.
 */
import busboy from 'busboy'
import { formatFenBoard } from '@/rules/fen'
import { checkPositionText } from '@/rules/position-text'
import type { Peer } from '../core/rota'
import { Tally } from '../core/tally'
import type { Operations, Service } from '../service'
import { json, type WebHandler, type WebReply, type WebRequest } from '../wire/web'
import type { Spot } from './lens'
import type { PhotoReading } from './read-photo'

const largestPhoto = 4 * 1024 * 1024
/** Multipart forms have some text around the file. */
const largestForm = largestPhoto + 4096
const longestForm = 4096
/** Of a user, and of all visitors who share an address. */
const mostAnHour = 1000
const hour = 3600_000

/**
 * The one reply here that sets the HTTP status itself; the others only put their code in the body.
 */
const busy: WebReply = { ...json({ code: 503, msg: 'busy', data: {} }), status: 503 }

/** Reads photos of boards. */
export function photoOperations({ boardPhotos, clock, connections, photoReader }: Service): Operations {
  const lately = new Tally(clock, hour)

  /** Whoever names a user counts as him when that one is connected from the same address. */
  function askerOf({ asker: address }: WebRequest, named: string | null): Peer {
    const uid = Number(named)
    return { address, account: connections.of(uid).some(({ asker }) => asker === address) ? uid : null }
  }

  // The queue is asked first, so a request turned away for want of room isn't counted for the
  // hour.
  function isAllowed(asker: Peer): boolean {
    return photoReader.hasPlaceFor(asker) && lately.take(`${asker.address} ${String(asker.account)}`, mostAnHour)
  }

  function replyTo(reading: PhotoReading, name: string): WebReply {
    if (reading === 'broken') return json({ code: 400, msg: 'no_picture', data: {} })
    // Null means that no board was found: the name goes back so that the corners can be shown for
    // it.
    if (!reading) return json({ code: 500, msg: 'corners_lt_3', data: { saved_image: name } })
    const { board, turned, confidence } = reading
    if (!board) return json({ code: 404, msg: 'no_pieces', data: {} })
    boardPhotos.note(name, { read: board })
    return json({ code: 200, msg: '', data: { fen: board, saved_image: name, perspective: turned ? 'b' : 'w', confidence_matrix: confidence, id: name } })
  }

  const handlers: Record<string, WebHandler> = {
    async recognize(request) {
      const asker = askerOf(request, request.query.get('uid'))
      if (!isAllowed(asker)) return busy
      const photo = await readImage(request)
      const reading = photo ? await photoReader.read(asker, photo) : 'broken'
      // Kept even when no board was found, as recognize_corners looks it up by this name; broken
      // bytes are not kept.
      return replyTo(reading, photo && reading !== 'broken' ? boardPhotos.add(photo) : '')
    },
    async recognize_corners(request) {
      const form = new URLSearchParams((await request.read(longestForm)).toString())
      const asker = askerOf(request, form.get('uid'))
      if (!isAllowed(asker)) return busy
      const name = form.get('image_path') ?? ''
      const corners = readCorners(form.get('corners') ?? '')
      // Unusable corners skip the search and end in the same 404 as an unknown name.
      const photo = corners && (await boardPhotos.find(name))
      return photo ? replyTo(await photoReader.read(asker, photo, corners), name) : json({ code: 404, msg: 'unknown_photo', data: {} })
    },
    /** What the user made of the reading. */
    async confirm(request) {
      const form = new URLSearchParams((await request.read(longestForm)).toString())
      const { position } = checkPositionText(form.get('fen'))
      if (position) boardPhotos.note(form.get('id') ?? '', { final: formatFenBoard(position.board) })
      return json({ code: 200, msg: '', data: {} })
    },
  }
  const entries = Object.entries(handlers)
  // Two bases times three handlers make six routes, such as /ocr2/confirm.
  return { web: Object.fromEntries(['/ocr', '/ocr2'].flatMap((base) => entries.map(([name, handler]) => [`${base}/${name}`, handler]))) }
}

/** Null for a form without a picture. */
async function readImage(request: WebRequest): Promise<Buffer | null> {
  const body = await request.read(largestForm)
  return new Promise((resolve) => {
    const chunks: Buffer[] = []
    try {
      const form = busboy({ headers: request.headers, limits: { files: 1, fields: 0, fileSize: largestPhoto } })
      form.on('file', (name, file) => {
        // A file under another name must be drained, or the form would never close and the promise
        // never settle.
        if (name === 'image') file.on('data', (chunk: Buffer) => chunks.push(chunk))
        else file.resume()
      })
      form.on('close', () => resolve(chunks.length > 0 ? Buffer.concat(chunks) : null))
      form.on('error', () => resolve(null))
      form.end(body)
    } catch {
      // It isn't a form at all.
      resolve(null)
    }
  })
}

/** Four places in the photo. */
function readCorners(text: string): Spot[] | null {
  let read: unknown
  try {
    read = JSON.parse(text)
  } catch {
    return null
  }
  // Entries without two numbers below 100000 in size drop out: [[1,2],[3,4],[5,6],["7",8]] leaves
  // three spots and so gives null.
  const spots = Array.isArray(read) ? read.flatMap((one: unknown) => {
    const [x, y] = Array.isArray(one) ? (one as unknown[]) : []
    return typeof x === 'number' && typeof y === 'number' && Math.abs(x) < 1e5 && Math.abs(y) < 1e5 ? [{ x, y }] : []
  }) : []
  return spots.length === 4 ? spots : null
}
