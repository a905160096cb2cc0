import type { Piece } from './files'

// Only workers may write a part of a file in its place, and in some browsers nobody else may write at all.

declare global {
  interface FileSystemFileHandle {
    createSyncAccessHandle(): Promise<{
      write(piece: Piece, place: { at: number }): number
      truncate(size: number): void
      getSize(): number
      close(): void
    }>
  }
}

interface Order {
  path: string
  piece: Piece
  at: number
  port: MessagePort
}

async function write({ path, piece, at }: Order): Promise<void> {
  const names = path.split('/')
  const name = names.pop() ?? ''
  let folder = await navigator.storage.getDirectory()
  for (const next of names) folder = await folder.getDirectoryHandle(next, { create: true })
  const file = await folder.getFileHandle(name, { create: true })
  const open = await file.createSyncAccessHandle()
  try {
    if (open.getSize() < at) throw new Error('The beginning of the file is gone')
    if (open.write(piece, { at }) < piece.length) throw new Error('The device is full')
    open.truncate(at + piece.length)
  } finally {
    open.close()
  }
}

/** One after another. */
let last = Promise.resolve()

addEventListener('message', ({ data }: MessageEvent<Order>) => {
  last = last.then(() => write(data)).then(() => data.port.postMessage(''), (error: unknown) => data.port.postMessage(String(error)))
})
