import './app/style.css'
import { appRoot } from './app/app-root'
import { createApp } from './app/create-app'
import { pages, tabs } from './app/page-list'
import AppModal from './components/dialogs/AppModal.vue'
import { openKit } from './kit/open'
import { startApp } from './kit/pages'
import { buildSharedObjects } from './wiring'

async function start(): Promise<void> {
  await openKit()
  buildSharedObjects()
  const { app } = createApp()
  await startApp(app, { root: appRoot, pages, tabs, frame: AppModal })
  whenIdle(async () => {
    const { warmUpBoards } = await import('./board/warm-up')
    await warmUpBoards()
  })
}

/** Nothing waits for this work, and a failure shows when it is needed. */
function whenIdle(work: () => Promise<void>): void {
  const run = () => void work().catch(() => undefined)
  // Some phones' browsers can't tell.
  if ('requestIdleCallback' in window) window.requestIdleCallback(run)
  else setTimeout(run, 1000)
}

// Awaited here, it would hold up the scripts of pages that the build puts together with this one.
void start()
