import { copyFileSync, mkdirSync, rmSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import type { Core } from '../core/core'
import { randomToken } from '../core/random'
import type { Picture } from './picture'

const folder = 'up'

/** What uploads are called below the media address: they never change, so whoever has one needn't ask again. */
export const uploadName = /^\/up\/[\w-]+\.\w+$/

/** Files that the service keeps for people: what they have sent, and the films of courses. */
export class Uploads {
  private readonly core: Core

  constructor(core: Core) {
    this.core = core
  }

  /** Answers the path below the service's address. Nobody can guess it, and nothing in it comes from the sender. */
  add({ extension, data }: Picture): string {
    return this.put(`.${extension}`, (file) => writeFileSync(file, data))
  }

  /** The same for a file that lies here already. */
  copy(file: string): string {
    return this.put(path.extname(file), (place) => copyFileSync(file, place))
  }

  /** Takes the path that `add` has answered; every other address stays what it is. */
  remove(address: string): void {
    const name = address.replace(/^\/media/, '')
    if (uploadName.test(name)) rmSync(path.join(this.core.settings.dataDir, 'media', name), { force: true })
  }

  private put(extension: string, write: (file: string) => void): string {
    const name = `${randomToken(this.core.random)}${extension}`
    const place = path.join(this.core.settings.dataDir, 'media', folder)
    mkdirSync(place, { recursive: true })
    try {
      write(path.join(place, name))
    } catch (error) {
      // The disk is full: nobody will ever ask for a part.
      rmSync(path.join(place, name), { force: true })
      throw error
    }
    return `/media/${folder}/${name}`
  }
}
