import './app/style.css'
import { appRoot, finishLaunch } from './app/app-root'
import { createApp } from './app/create-app'
import { pages, tabs } from './app/page-list'
import AppModal from './components/dialogs/AppModal.vue'
import { openDialogs, openKit } from './kit/open'
import { startApp } from './kit/pages'
import { breathe, idle, painted } from './kit/screen/frames'
import { isCache } from './utils/stored'
import { buildSharedObjects } from './wiring'

async function start(): Promise<void> {
  await breathe()
  await openKit(isCache)
  await breathe()
  buildSharedObjects()
  await breathe()
  const { app } = createApp()
  await startApp(app, { root: appRoot, pages, tabs, frame: AppModal })
  await painted()
  openDialogs()
  finishLaunch()
  await idle()
  // Nothing waits for it, and a failure shows when it is needed.
  await import('./board/drawing/warm-up').then(({ warmUpBoards }) => warmUpBoards()).catch(() => undefined)
}

// Awaited here, it would hold up the scripts of pages that the build puts together with this one.
void start()
