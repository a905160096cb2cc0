import { numberOf, parseJsonText, positive, records, textOf } from '@/core/json'
import { stored } from '@/utils/stored'

export const downloadStatus = { failed: -1, running: 0, done: 1, queued: 2 } as const
export type DownloadStatus = (typeof downloadStatus)[keyof typeof downloadStatus]

/** A section of a lesson that is on the device, or on its way there. */
export interface DownloadRecord {
  /** Of the lesson. */
  pid: string
  /** Of the section. */
  sid: string
  ptitle: string
  /** The lesson's cover, as the service has it. */
  pimage: string
  stitle: string
  /** In MB, as the catalogue says. */
  videosize: number
  videotime: string
  sectiontype: 1 | 3
  status: DownloadStatus
  percent: number
  /** Of the whole file, once it is there. */
  bytes: number
}

/** What becomes part of a path. */
const idForm = /^[a-z\d-]+$/i

export const isDownloadId = (...ids: readonly string[]): boolean => ids.every((id) => idForm.test(id))

/** In the order in which they were added. */
export const downloadRecords = stored<readonly DownloadRecord[]>('lesson:downloads', { read: toRecords, write: JSON.stringify })

function toRecords(value: unknown): DownloadRecord[] {
  return records<DownloadRecord>(parseJsonText(value)).map((row) => ({
    pid: textOf(row.pid),
    sid: textOf(row.sid),
    ptitle: textOf(row.ptitle),
    pimage: textOf(row.pimage),
    stitle: textOf(row.stitle),
    videosize: positive(row.videosize),
    videotime: textOf(row.videotime),
    sectiontype: numberOf(row.sectiontype) === 3 ? 3 as const : 1 as const,
    status: Object.values(downloadStatus).find((status) => status === row.status) ?? downloadStatus.failed,
    percent: positive(row.percent),
    bytes: positive(row.bytes),
  })).filter(({ pid, sid }) => isDownloadId(pid, sid))
}

export const downloadsDir = 'mydownloads'
export const coverName = 'cover'
export const downloadDir = (pid: string): string => `${downloadsDir}/${pid}`
export const downloadName = (pid: string, sid: string): string => `${pid}_${sid}.mp4`
export const downloadFilePath = (pid: string, sid: string): string => `${downloadDir(pid)}/${downloadName(pid, sid)}`
