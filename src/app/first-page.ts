import { createSSRApp } from 'vue'
import { drawEarlyPage } from '@/kit/pages/early-page'
import PlayTab from '@/pages/tabs/play.vue'
import { installGlobals } from './global'
import { tabs } from './page-list'

/** For the build: the home of the app as somebody sees it who isn't signed in. */
export function drawFirstPage(): Promise<string> {
  const app = createSSRApp(PlayTab)
  installGlobals(app)
  return drawEarlyPage(app, 'pages/tabs/play', tabs)
}
