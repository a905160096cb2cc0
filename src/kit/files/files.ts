// oxlint-disable-next-line import/default -- the build makes it
import FilesWorker from './files-worker?worker&inline'

interface Wanted {
  /** Kinds, as a file input knows them. */
  accept?: string
  multiple?: boolean
  /** Takes a picture with this camera. */
  capture?: string
}

/** Lets the user choose files; [] when he doesn't. Browsers allow it only in answer to a touch. */
export function pickFiles(wanted: Wanted = {}): Promise<File[]> {
  const input = document.createElement('input')
  Object.assign(input, { type: 'file', ...wanted })
  return new Promise((resolve) => {
    input.addEventListener('change', () => resolve([...(input.files ?? [])]))
    input.addEventListener('cancel', () => resolve([]))
    input.click()
  })
}

export type Piece = Uint8Array<ArrayBuffer>

/** What the app keeps for itself, by paths like "lessons/22/cover": folders come with their first file. */
export interface Files {
  /** Browsers have them only where the page came safely. */
  readonly available: boolean
  /** The file ends with this piece. Rejects when the device is full or keeps nothing. */
  write(path: string, piece: Piece, at: number): Promise<void>
  /** In bytes; 0 where there is no such file. */
  size(path: string): Promise<number>
  /** Names of files and folders; [] where there is no such folder. */
  list(folder: string): Promise<string[]>
  /** A folder with all that is in it. What is in use stays. */
  remove(path: string): Promise<void>
  /** Where pictures and films are shown from, as long as the app runs; "" where there is no such file. */
  address(path: string): Promise<string>
  /** In bytes; null is unknown. */
  room(): Promise<{ used: number; free: number } | null>
}

const place = typeof navigator === 'undefined' ? undefined : navigator.storage
const addresses = new Map<string, { url: string; changed: number }>()
let writer: Worker | null = null

async function folderOf(names: readonly string[]): Promise<FileSystemDirectoryHandle> {
  let folder = await navigator.storage.getDirectory()
  for (const name of names) folder = await folder.getDirectoryHandle(name)
  return folder
}

/** The folder, and the name in it. */
function split(path: string): [folder: string[], name: string] {
  const names = path.split('/')
  return [names, names.pop() ?? '']
}

async function find(path: string): Promise<File | null> {
  const [folder, name] = split(path)
  return folderOf(folder).then((found) => found.getFileHandle(name)).then((found) => found.getFile()).catch(() => null)
}

function forget(path: string): void {
  URL.revokeObjectURL(addresses.get(path)?.url ?? '')
  addresses.delete(path)
}

const browserFiles: Files = {
  available: typeof place?.getDirectory === 'function' && typeof Worker === 'function',

  async write(path, piece, at) {
    // Else the browser may clear all of it when the device is nearly full.
    if (!writer) void place?.persist?.().catch(() => false)
    // Its script is part of this one: what waits for the line is written without it.
    const worker = (writer ??= new FilesWorker())
    const { port1: answer, port2: port } = new MessageChannel()
    const settled = new AbortController()
    const problem = await new Promise<string>((resolve) => {
      answer.onmessage = ({ data }: MessageEvent<string>) => resolve(data)
      worker.addEventListener('error', () => {
        writer = null
        resolve('The script that writes files did not start')
      }, { signal: settled.signal })
      worker.postMessage({ path, piece, at, port }, [piece.buffer, port])
    })
    settled.abort()
    answer.close()
    if (problem) throw new Error(problem)
  },

  size: async (path) => (await find(path))?.size ?? 0,

  async list(path) {
    const names: string[] = []
    try {
      for await (const name of (await folderOf(path.split('/'))).keys()) names.push(name)
    } catch {
      // There is no such folder.
    }
    return names
  },

  async remove(path) {
    const [folder, name] = split(path)
    for (const known of [...addresses.keys()]) if (`${known}/`.startsWith(`${path}/`)) forget(known)
    await folderOf(folder).then((found) => found.removeEntry(name, { recursive: true })).catch(() => undefined)
  },

  async address(path) {
    const file = await find(path)
    const known = addresses.get(path)
    if (file && known?.changed === file.lastModified) return known.url
    forget(path)
    if (!file?.size) return ''
    const url = URL.createObjectURL(file)
    addresses.set(path, { url, changed: file.lastModified })
    return url
  },

  async room() {
    const { usage = 0, quota = 0 } = (await place?.estimate?.().catch(() => null)) ?? {}
    return quota > 0 ? { used: usage, free: Math.max(0, quota - usage) } : null
  },
}

export let files = browserFiles

/** For a phone's shell, which has its own. */
export function bringFiles(own: Files): void {
  files = own
}
