import type { WebReply } from './web'

const marks: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }

export function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (mark) => marks[mark] ?? mark)
}

/** Without one browsers look for an icon that isn't there. */
export const pageIcon = '<link rel="icon" href="/static/tab/chess-active.png">'

/** A page that the service shows itself; title, body and style are written here, with everything else escaped. */
export function htmlPage(title: string, body: string, style: string): WebReply {
  const head = `<meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1"><title>${title}</title>${pageIcon}<style>${style}</style>`
  return {
    headers: { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store', 'Referrer-Policy': 'no-referrer' },
    body: `<!doctype html><html lang="zh-CN">${head}<body>${body}`,
  }
}
