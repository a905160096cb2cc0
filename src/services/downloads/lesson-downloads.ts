/*
 * Keeps lesson sections for use without a network. A stored list of records is both the catalogue
 * and the queue: queueing, retrying and removing only change that list, and the pump, one at a
 * time across windows, takes the first waiting record, fetches it, writes its outcome back and
 * looks at the list again. Files follow the list: a sweep deletes what no record accounts for. In
 * memory are just the section being fetched, with its percentage and abort handle, and the covers
 * on their way. A list change is written before it is announced, so listeners that read on the
 * event find the new state.
 */
import { systemClock } from '@/core/clock'
import { pause, renewed } from '@/core/late'
import { errnoPermanentOnly } from '@/core/protocol/errno'
import type { AppEvents } from '@/kit/events'
import type { download } from '@/kit/files/download'
import type { Files } from '@/kit/files/files'
import type { LessonApi, SectionPlay } from '@/network/lessons/lesson-api'
import {
  coverName, downloadDir, downloadFilePath, downloadName, downloadRecords, downloadsDir, downloadStatus, isDownloadId, type DownloadRecord, type DownloadStatus,
} from './download-records'
import { sizeText } from './size-text'

/**
 * 1,048,576 bytes; file sizes are in bytes, while `sizeText` takes MB.
 */
const megabyte = 1 << 20
const restMs = 1000

/** Whoever shows downloads of this lesson reads them again. */
export const downloadUpdateEvent = 'lesson:download:update'

declare module '@/kit/events' {
  interface AppEvents {
    'lesson:download:update': { pid: string }
  }
}

export const offlineCacheMembersOnlyText = '离线缓存是永久会员专属权益，当前会员可在线观看'

/**
 * `sectiontype` may be any number here and is narrowed on queueing: 3 stays 3, everything else
 * becomes 1.
 */
export type WantedSection = Pick<DownloadRecord, 'sid' | 'stitle' | 'videotime' | 'videosize'> & { sectiontype: number }

export interface PlayableFile extends DownloadRecord {
  url: string
}

interface LessonDownloadsOptions {
  files: Files
  download: typeof download
  isOnline(): boolean
  /** Runs when no other window runs the same. */
  alone(name: string, run: () => Promise<void>): Promise<void>
  fetchSectionPlay: LessonApi['fetchSectionPlay']
  toast(text: string, options?: { ms?: number }): void
  emit<K extends keyof AppEvents>(name: K, payload: AppEvents[K]): void
  /** Fetches the pages that one needs without a network. */
  preparePages(): void
}

export type LessonDownloads = ReturnType<typeof createLessonDownloads>

/**
 * Sections of lessons on the device. The stored list is the queue, too, for every window of the app: one section comes at a
 * time, and files that the list doesn't name are removed.
 */
export function createLessonDownloads(options: LessonDownloadsOptions) {
  const { files, download, isOnline, alone, fetchSectionPlay, toast, emit, preparePages } = options
  /** What this window fetches. */
  let running: { pid: string; sid: string; percent: number; stop: AbortController } | null = null
  // Lessons whose cover is being fetched right now, so that a second call doesn't write the same
  // file at the same time.
  const covers = new Set<string>()

  function write(pid: string, records: readonly DownloadRecord[]): void {
    downloadRecords.write(records)
    emit(downloadUpdateEvent, { pid })
  }

  function findDownloadRecord(pid: string, sid: string): DownloadRecord | null {
    return downloadRecords.read().find((record) => record.pid === pid && record.sid === sid) ?? null
  }

  /** Does nothing when it has been removed. */
  function update(pid: string, sid: string, change: Partial<DownloadRecord>): void {
    // Mapping alone wouldn't bring a removed record back, but without this check the unchanged
    // list would be written and announced.
    if (findDownloadRecord(pid, sid)) {
      write(pid, downloadRecords.read().map((record) => (record.pid === pid && record.sid === sid ? { ...record, ...change } : record)))
    }
  }

  function listDownloadRecords(pid?: string): DownloadRecord[] {
    return downloadRecords.read().filter((record) => pid === undefined || record.pid === pid).map((record) => {
      // The percentage of a running section isn't stored: its record holds 0 until it ends, and
      // the live number is laid over it here. A section that another window fetches therefore
      // shows 0.
      const isHere = record.status === downloadStatus.running && running?.pid === record.pid && running.sid === record.sid
      return isHere ? { ...record, percent: running?.percent ?? 0 } : record
    })
  }

  /** Also after a window that was closed in the middle. */
  async function sweep(): Promise<void> {
    for (const pid of await files.list(downloadsDir)) {
      // Names are read before the records. A section gets its record before its file, so one that
      // is queued between the two reads isn't mistaken for a leftover.
      const names = await files.list(downloadDir(pid))
      const wanted = listDownloadRecords(pid)
      // Without records the whole directory goes, cover included, and the loop below has nothing
      // left to do.
      if (!wanted.length) await files.remove(downloadDir(pid))
      // A failed section keeps its record but not its file. With a done, b failed and the files
      // cover, a and b, only b is deleted.
      const kept = wanted.filter(({ status }) => status !== downloadStatus.failed).map(({ sid }) => downloadName(pid, sid))
      for (const name of names) if (wanted.length && name !== coverName && !kept.includes(name)) await files.remove(`${downloadDir(pid)}/${name}`)
    }
  }

  function nextWaiting(): DownloadRecord | undefined {
    // Running counts as waiting: the pump finishes one section before it asks for the next, so a
    // record that still says running here was left by a window that closed.
    const waiting: DownloadStatus[] = [downloadStatus.queued, downloadStatus.running]
    return isOnline() ? downloadRecords.read().find(({ status }) => waiting.includes(status)) : undefined
  }

  const pumpDownloadQueue = renewed(() => alone('lesson-downloads', async () => {
    await sweep()
    // The list is read anew for each round, so sections queued or removed during a fetch count at
    // once. Going offline ends the loop and leaves the rest queued.
    for (let next = nextWaiting(); next; next = nextWaiting()) await run(next)
  }))

  async function run({ pid, sid }: DownloadRecord): Promise<void> {
    const stop = new AbortController()
    // Set before the update, whose event makes listeners read the list and look for the live
    // percentage here.
    running = { pid, sid, percent: 0, stop }
    update(pid, sid, { status: downloadStatus.running, percent: 0 })
    const status = await fetchSection(pid, sid, stop)
    // The size on disk is what `findPlayable` later compares with. `running` stays set during this
    // wait, so a removal can still abort.
    const bytes = status === downloadStatus.done ? await files.size(downloadFilePath(pid, sid)) : 0
    running = null
    // After a stop the record is gone, or is a new one queued under the same ids meanwhile, and
    // the old outcome mustn't overwrite that.
    if (!stop.signal.aborted) update(pid, sid, { status, bytes, percent: status === downloadStatus.done ? 100 : 0 })
    await sweep()
  }

  // Turns each outcome of the request and the transfer into the status to store, so that `run`
  // needs no error handling for them.
  async function fetchSection(pid: string, sid: string, stop: AbortController): Promise<DownloadStatus> {
    const reply = await fetchSectionPlay(pid, sid, 'download').catch(() => null)
    // The device hears a little later that its network is gone.
    if (!reply) await pause(systemClock, restMs)
    // Removed during the request or the pause; `run` doesn't store this status.
    if (stop.signal.aborted) return downloadStatus.failed
    // No reply while offline puts the section back in the queue for the next resume; no reply
    // while online is a failure that the user has to retry.
    if (!reply) return isOnline() ? downloadStatus.failed : downloadStatus.queued
    // Fails the queued sections of the lesson too. This one is marked running, so it gets its
    // status from the return below.
    if (!reply.ok) refuse(pid, reply)
    else if (!reply.videourl) toast('该课时没有可缓存的视频')
    if (!reply.ok || !reply.videourl) return downloadStatus.failed
    const end = await download(reply.videourl, {
      write: (piece, at) => files.write(downloadFilePath(pid, sid), piece, at),
      retries: 2,
      timeout: 30_000,
      signal: stop.signal,
      onProgress: (received, total) => showProgress(total > 0 ? Math.min(100, Math.floor((100 * received) / total)) : 0),
    })
    if (end === 'unkept' && !stop.signal.aborted) toast('课时无法保存，请检查手机的存储空间', { ms: 3000 })
    // Any other end is a failure, and the sweep after it deletes the partial file.
    return end === 'done' ? downloadStatus.done : downloadStatus.failed
  }

  function showProgress(percent: number): void {
    // Progress comes with the pieces, but 37.2% and 37.9% are both 37 and cause one event. The
    // look for a removal below happens just as often.
    if (!running || running.percent === percent) return
    running.percent = percent
    // Another window may have removed it.
    if (findDownloadRecord(running.pid, running.sid)) emit(downloadUpdateEvent, { pid: running.pid })
    else running.stop.abort()
  }

  /** What holds for one section of a lesson holds for the others. */
  function refuse(pid: string, { errno, message }: SectionPlay): void {
    // Only queued records change: finished sections stay playable.
    write(pid, downloadRecords.read().map((record) => (
      record.pid === pid && record.status === downloadStatus.queued ? { ...record, status: downloadStatus.failed } : record
    )))
    // The service's own words come first; the error number picks a text only when there are none.
    toast(message || (errno === errnoPermanentOnly ? offlineCacheMembersOnlyText : '课程暂时无法缓存，请稍后再试'), { ms: 3000 })
  }

  function remove(pid: string, isRemoved: (record: DownloadRecord) => boolean): void {
    const records = downloadRecords.read()
    // Aborts before the record goes, and only if the section being fetched is among those removed;
    // otherwise the fetch goes on.
    if (running && records.some((record) => isRemoved(record) && record.pid === running?.pid && record.sid === running.sid)) running.stop.abort()
    write(pid, records.filter((record) => !isRemoved(record)))
    void sweep()
  }

  async function cacheLessonCover(pid: string, url: string): Promise<void> {
    const path = `${downloadDir(pid)}/${coverName}`
    if (!url || !isDownloadId(pid) || covers.has(pid) || !files.available) return
    covers.add(pid)
    // A cover that already has bytes is kept.
    if (isOnline() && (await files.size(path)) === 0) {
      // `download` is given a signal, but nothing aborts a cover.
      const { signal } = new AbortController()
      const end = await download(url, { write: (piece, at) => files.write(path, piece, at), retries: 1, timeout: 20_000, signal })
      // A partial cover would have a size above 0 and pass for a whole one at the next call.
      if (end !== 'done') await files.remove(path)
      // The lesson may have been removed during the fetch; then the sweep takes away the directory
      // that the cover has just filled.
      if (listDownloadRecords(pid).length) emit(downloadUpdateEvent, { pid })
      else await sweep()
    }
    covers.delete(pid)
  }

  /** Goes on with what waits, or was on its way when a window was closed. */
  function resumeDownloadQueue(): void {
    if (!files.available || !isOnline()) return
    if (downloadRecords.read().length) preparePages()
    void pumpDownloadQueue()
  }

  /** The file doesn't play: the user may fetch it again. */
  function markDamaged(pid: string, sid: string): void {
    // The failed status does two things: it lets the sweep delete the file, and it lets
    // `retrySectionDownload` accept the section.
    update(pid, sid, { status: downloadStatus.failed, percent: 0 })
    void sweep()
  }

  return {
    isDownloaderAvailable: () => files.available,
    // Goes by the list alone; whether a file is still whole is checked in `findPlayable`.
    hasPlayable: () => files.available && downloadRecords.read().some(({ status }) => status === downloadStatus.done),
    listDownloadRecords,
    cacheLessonCover,
    resumeDownloadQueue,
    markDamaged,

    /** "" where the device doesn't say. */
    async storageUsageText(): Promise<string> {
      const room = await files.room()
      return room ? `手机存储已用 ${sizeText(room.used / megabyte)}，剩余 ${sizeText(room.free / megabyte)}` : ''
    },

    /** "" while there is none on the device. */
    coverAddress: (pid: string) => files.address(`${downloadDir(pid)}/${coverName}`),

    /** What is here, or on its way, stays as it is. */
    enqueueSectionDownloads(pid: string, ptitle: string, pimage: string, sections: readonly WantedSection[]): void {
      if (!files.available) return toast('离线下载仅 App 支持')
      if (!isDownloadId(pid)) return
      const records = [...downloadRecords.read()]
      for (const { sid, stitle, videotime, videosize, sectiontype } of sections) {
        // A failed record is replaced where it stands, a new one goes to the end. With a done and
        // b failed, asking for a, b and c leaves a, queues b in second place and appends c. A
        // section named twice is queued once, as the second finds the first.
        const place = records.findIndex((record) => record.pid === pid && record.sid === sid)
        if (!isDownloadId(sid) || (place >= 0 && records[place]?.status !== downloadStatus.failed)) continue
        records.splice(place < 0 ? records.length : place, 1, {
          pid, sid, ptitle, pimage, stitle, videotime, videosize,
          sectiontype: sectiontype === 3 ? 3 : 1, status: downloadStatus.queued, percent: 0, bytes: 0,
        })
      }
      // The list must be written first: the cover fetch and the sweep both read it, and would
      // clear away a lesson without records.
      write(pid, records)
      void cacheLessonCover(pid, pimage)
      resumeDownloadQueue()
    },

    retrySectionDownload(pid: string, sid: string): void {
      if (findDownloadRecord(pid, sid)?.status !== downloadStatus.failed) return
      update(pid, sid, { status: downloadStatus.queued, percent: 0 })
      resumeDownloadQueue()
    },

    removeSectionDownload(pid: string, sid: string): void {
      remove(pid, (record) => record.pid === pid && record.sid === sid)
    },

    removeLessonDownloads(pid: string): void {
      remove(pid, (record) => record.pid === pid)
    },

    /** A section that can be played from here; null where there is none, or no longer all of it. */
    async findPlayable(pid: string, sid: string): Promise<PlayableFile | null> {
      const record = findDownloadRecord(pid, sid)
      if (record?.status !== downloadStatus.done) return null
      const path = downloadFilePath(pid, sid)
      // A file must have exactly the recorded length: with 5,000,000 bytes recorded and 4,200,000
      // found, the address stays empty and the section is marked damaged. An empty address of a
      // whole file ends the same way.
      const url = (await files.size(path)) === record.bytes ? await files.address(path) : ''
      if (url) return { ...record, url }
      markDamaged(pid, sid)
      return null
    },
  }
}
