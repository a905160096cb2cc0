import type { ComponentOptionsMixin } from 'vue'
import { viewModule } from '@/kit/view'
import { createBoardCmdHost, type BoardHostOptions } from './command-host'
import { keepCanvasesInMemory } from './readable-canvases'

/**
 * A page mixin: draws in the page's `BoardHost` of the same id. Taps come back to the page's `onBoardTap`. Pages
 * with charts have a module for each of these beside it.
 */
export function boardModule(hostId: string, options?: Omit<BoardHostOptions, 'hostId'>): ComponentOptionsMixin {
  keepCanvasesInMemory()
  return viewModule((view) => {
    const host = createBoardCmdHost(view, { ...options, hostId })
    return { reset: host.teardown, handlers: { onBoardCmd: host.handleCmd } }
  })
}
