import { Capacitor } from '@capacitor/core'
import { Directory, Filesystem } from '@capacitor/filesystem'
import type { Files, Piece } from '@/kit/files/files'
import { readAsDataUrl } from '@/kit/files/images'

/** Neither emptied by the system nor copied to somebody's cloud. */
const directory = Directory.LibraryNoCloud

async function toBase64(piece: Piece): Promise<string> {
  // Some web views answer nothing but "data:" for what is empty.
  const [, text = ''] = (await readAsDataUrl(new Blob([piece]))).split(',')
  return text
}

const sizeOf = (path: string) => Filesystem.stat({ path, directory }).then(({ size }) => size, () => 0)

export const phoneFiles: Files = {
  available: true,

  async write(path, piece, at) {
    const data = await toBase64(piece)
    if (at === 0) return void (await Filesystem.writeFile({ path, directory, data, recursive: true }))
    // The phone writes at the end of a file only.
    if ((await sizeOf(path)) !== at) throw new Error('The file has another end')
    await Filesystem.appendFile({ path, directory, data })
  },

  size: sizeOf,
  list: (path) => Filesystem.readdir({ path, directory }).then(({ files }) => files.map(({ name }) => name), () => []),

  async remove(path) {
    const place = { path, directory }
    await Filesystem.stat(place)
      .then(({ type }) => (type === 'directory' ? Filesystem.rmdir({ ...place, recursive: true }) : Filesystem.deleteFile(place)))
      .catch(() => undefined)
  },

  address: async (path) => ((await sizeOf(path)) > 0 ? Capacitor.convertFileSrc((await Filesystem.getUri({ path, directory })).uri) : ''),
  room: () => Promise.resolve(null),
}
