/*
 * Turns the document's visibility into the root's hooks and into hide and show of the top page.
 * After the launch the listeners lead changes through setHidden, and an error thrown by a hook
 * goes to reportFault, so the steps after it still run.
 */
import { reportFault } from '../faults'
import type { AppHooks } from './page'
import { openViews } from './page-stack'
import { setAppHidden } from './page-view'

/** The root's hooks as functions that never throw. */
export class AppLife {
  private readonly root: AppHooks
  private hidden = document.visibilityState === 'hidden'

  constructor(root: AppHooks) {
    this.root = root
    setAppHidden(this.hidden)
  }

  start(): void {
    this.run('onLaunch')
    if (!this.hidden) this.run('onShow')
    const follow = () => this.setHidden(document.visibilityState === 'hidden')
    document.addEventListener('visibilitychange', follow)
    window.addEventListener('pageshow', follow)
    window.addEventListener('pagehide', () => this.setHidden(true))
  }

  private setHidden(hidden: boolean): void {
    // Several events may tell of one change; the first one gets past here.
    if (hidden === this.hidden) return
    this.hidden = hidden
    const top = openViews().at(-1)
    // Hiding goes from page to app, showing from app to page.
    if (hidden) top?.hide()
    setAppHidden(hidden)
    this.run(hidden ? 'onHide' : 'onShow')
    if (!hidden) top?.show()
  }

  private run(hook: 'onLaunch' | 'onShow' | 'onHide'): void {
    try {
      this.root[hook]()
    } catch (error) {
      reportFault(error)
    }
  }
}
