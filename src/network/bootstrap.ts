/*
 * Builds the launch step of the network. Called once, the returned function first tidies what the
 * device has stored, without waiting for anything, and then holds its requests back until the
 * first page has been seen. After that the refetch of the lines, the forced load of the common
 * data and the fetch of the review mode run side by side. A failed refetch is logged and
 * swallowed.
 */
import { removeItem } from '@/kit/storage'
import type { ApiClient } from './api/api-client'
import type { LoadCommonData } from './common-data'
import type { ConfigHint } from './connection/config-hint'
import { fetchAndStoreLines } from './connection/line-refetch'
import { errorText, netLog } from './connection/net-log'
import { getRuntimeConfig } from './connection/runtime-config'
import { writeHostPortList } from './connection/server-lines'
import { dropStaleLines, normalizeStoredRuntimeConfig } from './connection/stored-config'
import { fetchReviewMode } from './review-mode'

interface BootstrapOptions {
  api: Pick<ApiClient, 'callApi' | 'fetchWsLines'>
  hint: ConfigHint
  loadCommonData: LoadCommonData
  getUid(): number | null
  /** Settles when the first page has been seen. */
  seen(): Promise<void>
}

/** The network's part of the launch. Nothing is awaited and nothing fails: what can't be had now comes with the first call. */
export function createBootstrapNetwork({ api, hint, loadCommonData, getUid, seen }: BootstrapOptions): () => void {
  async function refreshLinesAtLaunch(): Promise<void> {
    if (getRuntimeConfig().useDemo) return
    try {
      const lines = await fetchAndStoreLines({ fetchWsLines: () => api.fetchWsLines(), getUid })
      if (lines.length === 0) netLog('[bootstrap] getWsServer 未返回可用线路（沿用缓存线路）')
      else netLog('[bootstrap] getWsServer 已下发线路', writeHostPortList(lines))
    } catch (error) {
      netLog('[bootstrap] getWsServer 异常（非致命，沿用缓存线路）', errorText(error))
    }
  }

  return () => {
    dropStaleLines()
    removeItem('theme')
    normalizeStoredRuntimeConfig()
    const drawn = seen()
    // The hint follows the whole chain, the wait for the first page included, so a dial that asks
    // it early waits for the lines as well, up to its own limit.
    hint.follow(drawn.then(refreshLinesAtLaunch))
    void drawn.then(() => {
      void loadCommonData({ force: true })
      void fetchReviewMode(api)
    })
  }
}
