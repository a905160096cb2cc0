import { createApp as createVueApp, type App } from 'vue'
import { filterToasts } from '@/kit/dialogs'
import { reportError } from '@/utils/usage/report-error'
import { loginGate } from '@/wiring'
import { installGlobals } from './global'

/** The one application: what every screen relies on without importing it. */
export function createApp(): { app: App } {
  const app = createVueApp({ render: () => null })
  // Thrown on, it would come back as an error of the app and be reported twice.
  app.config.errorHandler = (error, _view, info) => {
    console.error(error)
    reportError('view', error, { info })
  }
  filterToasts((text) => loginGate.swallowsToast(text))
  installGlobals(app)
  return { app }
}
