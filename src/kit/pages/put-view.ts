import { hydrate, render, type VNode } from 'vue'

declare module 'vue' {
  // Views are drawn in documents only.
  interface RendererNode extends Element {}
}

/** Draws a view, or brings to life what the document has drawn of it. */
export function putView(view: VNode, host: Element): void {
  if (host.hasChildNodes()) hydrate(view, host)
  else render(view, host)
}
