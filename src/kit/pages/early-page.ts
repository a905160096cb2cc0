import { createVNode, type App } from 'vue'
import { renderToString } from 'vue/server-renderer'
import { createPage, type Tab } from './page'
import { putOnPage } from './page-view'
import TabBar from './TabBar.vue'

/** A tab page as text, with its bar: `startApp` puts the living one in its place. */
export async function drawEarlyPage(app: App, route: string, tabs: readonly Tab[]): Promise<string> {
  putOnPage(app._context, createPage(route))
  const page = await renderToString(app)
  const bar = await renderToString(createVNode(TabBar, { tabs, route, shown: true }))
  const text = `<div class="kit-early kit-drawn" hidden><section class="kit-page kit-tab-page"><div class="kit-scroller">${page}</div></section>${bar}</div>`
  return text.replace(/<!--.*?-->/g, '')
}
