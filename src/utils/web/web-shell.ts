import { watch } from 'vue'
import { getPages, goBack, openPage } from '@/kit/pages'
import { getTopPage } from '@/utils/navigation'

/** A web page that stands over the page which opened it. */
export interface WebShell {
  /** Whoever closed it. */
  closed: Promise<void>
  /** Goes back from it, unless the user has left it or has opened something else. */
  close(): Promise<void>
}

const route = 'pages/common/web-shell'

export async function openWebShell(title: string, url: string): Promise<WebShell> {
  await openPage(`/${route}?title=${encodeURIComponent(title)}&url=${encodeURIComponent(url)}`)
  const top = getTopPage()
  // On a bad line the user may have gone elsewhere before it was there.
  const shell = top?.route === route ? top : null
  return {
    closed: new Promise((resolve) => {
      if (!shell) return resolve()
      const stop = watch(getPages, (pages) => {
        if (pages.includes(shell)) return
        stop()
        resolve()
      })
    }),
    async close() {
      if (shell && getTopPage() === shell) await goBack()
    },
  }
}
