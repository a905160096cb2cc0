/*
 * Turns a shared address into a small page that other apps can preview and that sends a browser
 * straight on into the app. Path and query are read back into a card, which is described for uid
 * 0, since nobody knows who opens a link. The words go into the page's meta tags, and the route in
 * the app follows "/#".
 */
import { appDisplayName, brandSlogan } from '@/core/product'
import { parseShareCard, resolveShareCardPath } from '@/core/protocol/share-card'
import { escapeHtml, pageIcon } from '../wire/html'
import { notFound, type WebReply, type WebRequest } from '../wire/web'
import type { Shares } from './shares'

const style = `body{margin:0;min-height:100vh;display:grid;place-content:center;justify-items:center;gap:12px;padding:24px;box-sizing:border-box;
font:16px/1.5 system-ui,sans-serif;color:#3b2a1a;background:#f6f1e9;text-align:center}img{width:72px;height:72px;border-radius:16px;object-fit:cover}
h1{margin:0;font-size:20px}p{margin:0;color:#7a6a58}a{padding:12px 32px;border-radius:24px;color:#fff;background:#963;text-decoration:none}`

/** "/s/<kind>/<id>": tells other apps what was shared, and opens it in this one. */
export function landingPage(shares: Shares, { address, path, query }: WebRequest): WebReply {
  const [kind, id = ''] = path.slice('/s/'.length).split('/')
  const card = parseShareCard({ v: 1, kind, id, extra: Object.fromEntries(query) })
  // A card without a route in the app ends here, before anything is looked up for it.
  if (!card || !resolveShareCardPath(card)) return notFound()
  const { title = '', desc = brandSlogan, image = '/static/brand/logo.png' } = shares.describe(card, 0)
  // Resolved once more because some routes carry the title: an event's ends in `&name=` and its
  // name.
  const target = resolveShareCardPath({ ...card, title })
  // Escaping comes last, after the addresses are put together: a quote in a title would otherwise
  // end the attribute it stands in.
  const [name, words, picture, open] = [title || appDisplayName, desc, new URL(image, `${address}/`).href, `/#${target}`].map(escapeHtml)
  return {
    headers: { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store' },
    body:
      '<!doctype html><html lang="zh-CN"><meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">' +
      `<title>${name}</title>${pageIcon}<meta property="og:title" content="${name}"><meta property="og:description" content="${words}">` +
      `<meta property="og:image" content="${picture}"><meta http-equiv="refresh" content="0;url=${open}"><style>${style}</style>` +
      `<body><img src="${picture}" alt=""><h1>${name}</h1><p>${words}</p><a href="${open}">打开</a>`,
  }
}
