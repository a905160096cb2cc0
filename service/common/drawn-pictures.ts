import { notFound, type WebHandler } from '../wire/web'

type Draw = (kind: string, id: number) => Buffer | null | Promise<Buffer | null>

/** For the addresses of pictures that nobody has uploaded: "/media/gen/lesson/7.png". */
export function drawnPictures(draw: Draw): WebHandler {
  return async ({ path }) => {
    // Accounts made earlier name an SVG.
    const [, kind = '', id] = /^\/media\/gen\/([a-z]{1,20})\/(\d{1,15})\.(?:png|svg)$/.exec(path) ?? []
    const body = kind && (await draw(kind, Number(id)))
    return body ? { headers: { 'Content-Type': 'image/png', 'Cache-Control': 'public, max-age=86400' }, body } : notFound()
  }
}
