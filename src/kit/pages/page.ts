import type { Component } from 'vue'

/** The values stand exactly as in the address, still percent-encoded. */
export type Query = Readonly<Record<string, string>>

/** One object for the whole life of an open page, to be compared by identity. */
export interface Page {
  readonly id: number
  readonly route: string
  readonly query: Query
  readonly url: string
}

export interface PageEntry {
  route: string
  title: string
  load(): Promise<Component>
  background?: string
  /** A class of the page's box, for styles that depend on the kind of page. */
  className?: string
  /** Where short messages stand that would hide something in the middle: over the page's bar, or below it. */
  toasts?: 'on-bar' | 'below-bar'
  /** 'resize' (unless given) ends the page above the soft keyboard. */
  keyboard?: 'resize' | 'nothing'
  /** The route of the tab that it belongs to: back leads there when no page lies below. The first page unless given. */
  tab?: string
}

/** The app's styles bring the picture with the icons of all tabs, in their order. */
export interface Tab {
  route: string
  text: string
}

export interface AppHooks {
  onLaunch(): void
  onShow(): void
  onHide(): void
  onError(error: unknown, kind: 'app' | 'rejection'): void
}

const reasons = {
  missing: 'is not registered',
  load: 'did not arrive',
  tab: 'is a tab page',
  'not-tab': 'is not a tab page',
  bottom: 'is the only page',
}

/** Why a navigation was refused; nothing has changed then. */
export class PageError extends Error {
  readonly reason: keyof typeof reasons

  constructor(reason: keyof typeof reasons, url: string, cause?: unknown) {
    super(`${url} ${reasons[reason]}`, { cause })
    this.name = 'PageError'
    this.reason = reason
  }
}

let lastId = 0

export function createPage(address: string): Page {
  const url = `/${address.replace(/^\/+/, '')}`
  const [path = '', ...rest] = url.slice(1).split('?')
  const pairs = rest.join('?').split('&').filter(Boolean)
  const query = Object.fromEntries(pairs.map((pair) => {
    const [name = '', ...value] = pair.split('=')
    return [name, value.join('=')]
  }))
  return Object.freeze({ id: ++lastId, route: path, query: Object.freeze(query), url })
}
