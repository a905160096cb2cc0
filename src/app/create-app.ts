import { createApp as createVueApp, type App } from 'vue'
import { installGlobals } from './global'

/** The one application: what every screen relies on without importing it. */
export function createApp(): { app: App } {
  const app = createVueApp({ render: () => null })
  installGlobals(app)
  return { app }
}
