import { watch } from 'vue'
import { getPages, goBack, openPage } from '@/kit/pages'
import { getTopPage } from '@/utils/navigation'

/** A web page that stands over the page which opened it. */
export interface WebShell {
  /** Whoever closed it. */
  closed: Promise<void>
  /** Goes back from it, unless the user has left it or has opened something else. */
  close(): void
}

export async function openWebShell(title: string, url: string): Promise<WebShell> {
  await openPage(`/pages/common/web-shell?title=${encodeURIComponent(title)}&url=${encodeURIComponent(url)}`)
  const shell = getTopPage()
  return {
    closed: new Promise((resolve) => {
      const stop = watch(getPages, (pages) => {
        if (shell && pages.includes(shell)) return
        stop()
        resolve()
      })
    }),
    close() {
      if (shell && getTopPage() === shell) void goBack()
    },
  }
}
