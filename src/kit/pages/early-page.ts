import { createVNode, type App } from 'vue'
import { renderToString } from 'vue/server-renderer'
import { createPage, type Tab } from './page'
import { putOnPage } from './page-view'
import TabBar from './TabBar.vue'

/** A tab page as text, with its bar: `startApp` brings it to life. Vue finds its way in it by the comments. */
export async function drawEarlyPage(app: App, route: string, tabs: readonly Tab[]): Promise<string> {
  putOnPage(app._context, createPage(route))
  const page = await renderToString(app)
  const bar = await renderToString(createVNode(TabBar, { tabs, route, shown: true }))
  const box = `<section class="kit-page kit-tab-page kit-drawn" data-keyboard="resize"><div class="kit-scroller">${page}</div></section>`
  return `<div class="kit-place kit-early" hidden><div>${box}</div><div>${bar}</div></div>`
}
