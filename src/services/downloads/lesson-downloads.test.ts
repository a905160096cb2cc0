/*
 * Drives the download queue for lessons on a fake device with a disk in memory, a switchable
 * network and downloads that end on command. Each case adds sections, then polls the stored
 * records until the queue has settled into the expected state. The records live in shared storage
 * while the disk belongs to one device, so opening a second device plays a restart of the app.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { DownloadEnd } from '@/kit/files/download'
import type { Files } from '@/kit/files/files'
import { removeItem, writeItem } from '@/kit/storage'
import { downloadRecords } from './download-records'
import { createLessonDownloads, offlineCacheMembersOnlyText } from './lesson-downloads'

beforeEach(() => {
  vi.useFakeTimers()
  // The records outlast a device, so without this a case would begin with the queue of the one
  // before.
  removeItem('lesson:downloads')
})
afterEach(() => void vi.useRealTimers())

/** A device whose downloads end when the test says so. */
function openDevice() {
  // Path to size in bytes; the content itself is not kept.
  const disk = new Map<string, number>()
  const files: Files = {
    available: true,
    async write(path, piece, at) {
      disk.set(path, at + piece.length)
    },
    size: async (path) => disk.get(path) ?? 0,
    // Names only what lies directly in the folder, each once: for "mydownloads", the file
    // "mydownloads/1/1_a.mp4" yields "1".
    list: async (folder) => [...new Set([...disk.keys()].filter((path) => path.startsWith(`${folder}/`)).map((path) => path.slice(folder.length + 1).split('/')[0] ?? ''))],
    async remove(path) {
      // Takes a file or a whole folder. The slash at both ends keeps "mydownloads/1" from matching
      // "mydownloads/10/10_a.mp4". The keys are copied first because the map shrinks on the way.
      for (const known of [...disk.keys()]) if (`${known}/`.startsWith(`${path}/`)) disk.delete(known)
    },
    address: async (path) => (disk.has(path) ? `blob:${path}` : ''),
    room: async () => null,
  }
  const toasts: string[] = []
  // `online` is what the device believes; `cut` makes requests fail although it believes itself
  // online. A `refused` other than 0 is the service's `errno`. `end` finishes the download that
  // started last.
  const place = { online: true, cut: false, refused: 0, end: (_end: DownloadEnd) => {} }
  const downloads = createLessonDownloads({
    files,
    isOnline: () => place.online,
    alone: (_name, run) => run(),
    async fetchSectionPlay(_lesson, id) {
      const { online, cut, refused: errno } = place
      if (!online || cut) throw new Error('offline')
      return { ok: errno === 0, errno, message: '', id: String(id), videourl: 'http://here/film', playtime: 0, videotime: '', sectiontype: 1, content: '' }
    },
    async download(_address, { write, signal, onProgress }) {
      await write(new Uint8Array(10), 0)
      // Half of the 10 bytes are reported, hence the 50 in the states of running sections.
      onProgress?.(5, 10)
      return new Promise((resolve) => {
        place.end = resolve
        signal.addEventListener('abort', () => resolve('failed'))
      })
    },
    toast: (text) => toasts.push(text),
    emit: () => {},
    preparePages: () => {},
  })
  // This returns `place` itself, so setting `device.online` or `device.refused` in a case changes
  // what the callbacks above read.
  return Object.assign(place, {
    disk, toasts, downloads,
    add(pid: string, ...sids: string[]) {
      downloads.enqueueSectionDownloads(pid, 'title', '', sids.map((sid) => ({ sid, stitle: sid, videotime: '', videosize: 1, sectiontype: 1 })))
    },
    // For example "1/a 0 50": lesson 1, section a, running, 50 percent. The other states are 1
    // done, 2 queued and -1 failed.
    state: () => downloads.listDownloadRecords().map(({ pid, sid, status, percent }) => `${pid}/${sid} ${status} ${percent}`),
  })
}

it('fetches one section after another, and leaves nothing of what was cancelled', async () => {
  const device = openDevice()
  device.add('1', 'a', 'b', 'c')
  // A section that is already in the list gets no second record.
  device.add('1', 'a')
  await expect.poll(() => device.state()).toEqual(['1/a 0 50', '1/b 2 0', '1/c 2 0'])
  device.end('done')
  await expect.poll(() => device.state()).toEqual(['1/a 1 100', '1/b 0 50', '1/c 2 0'])
  device.downloads.removeSectionDownload('1', 'b')
  await expect.poll(() => device.state()).toEqual(['1/a 1 100', '1/c 0 50'])
  device.end('unkept')
  await expect.poll(() => device.state()).toEqual(['1/a 1 100', '1/c -1 0'])
  // Sections b and c had written their bytes too; both the cancelled and the unkept file must be
  // gone.
  await expect.poll(() => [...device.disk.keys()]).toEqual(['mydownloads/1/1_a.mp4'])
  expect(device.toasts).toEqual(['课时无法保存，请检查手机的存储空间'])
  device.downloads.removeLessonDownloads('1')
  await expect.poll(() => device.disk.size).toBe(0)
})

it('waits without a network, and goes on with what a closed app has left', async () => {
  const device = openDevice()
  device.online = false
  device.add('1', 'a')
  device.add('2', 'b')
  expect(device.state()).toEqual(['1/a 2 0', '2/b 2 0'])
  Object.assign(device, { online: true, cut: true })
  device.downloads.resumeDownloadQueue()
  // A request that fails while the device is online doesn't fail the section: it stays running at
  // 0 and holds its place before 2/b.
  await expect.poll(() => device.state()).toEqual(['1/a 0 0', '2/b 2 0'])
  device.online = false
  // Once the device knows that it is offline, the section goes back to the queue.
  await expect.poll(() => device.state()).toEqual(['1/a 2 0', '2/b 2 0'])
  Object.assign(device, { online: true, cut: false })
  device.downloads.resumeDownloadQueue()
  await expect.poll(() => device.state()).toEqual(['1/a 0 50', '2/b 2 0'])

  const reopened = openDevice()
  // No record belongs to this file, so resuming the queue clears it away.
  reopened.disk.set('mydownloads/3/3_gone.mp4', 5)
  reopened.downloads.resumeDownloadQueue()
  await expect.poll(() => reopened.state()).toEqual(['1/a 0 50', '2/b 2 0'])
  expect([...reopened.disk.keys()]).toEqual(['mydownloads/1/1_a.mp4'])
  reopened.end('done')
  await expect.poll(() => reopened.state()).toEqual(['1/a 1 100', '2/b 0 50'])
})

it('takes a refusal for the whole lesson, and for no other one', async () => {
  const device = openDevice()
  device.refused = -3
  device.add('1', 'a', 'b')
  await expect.poll(() => device.state()).toEqual(['1/a -1 0', '1/b -1 0'])
  // One text for two failed sections: the refusal is told once.
  expect(device.toasts).toEqual([offlineCacheMembersOnlyText])
  device.refused = 0
  device.downloads.retrySectionDownload('1', 'b')
  await expect.poll(() => device.state()).toEqual(['1/a -1 0', '1/b 0 50'])
})

it('plays only a file that is whole', async () => {
  const device = openDevice()
  device.add('1', 'a')
  await expect.poll(() => device.state()).toEqual(['1/a 0 50'])
  device.end('done')
  await expect.poll(() => device.downloads.findPlayable('1', 'a')).toMatchObject({ url: 'blob:mydownloads/1/1_a.mp4' })
  // The finished file had 10 bytes. Now that it has 4 it is no longer offered, and its record
  // turns to failed so that it can be fetched again.
  device.disk.set('mydownloads/1/1_a.mp4', 4)
  expect(await device.downloads.findPlayable('1', 'a')).toBeNull()
  expect(device.state()).toEqual(['1/a -1 0'])
})

it('makes no path of an id that is none', () => {
  const device = openDevice()
  device.add('..', 'a')
  device.add('1', '../2', '')
  // Stored rows are checked as well: ".." doesn't pass as an id, and the unknown status 7 is read
  // as failed.
  writeItem('lesson:downloads', JSON.stringify([{ pid: '..', sid: '1', status: 1 }, { pid: '1', sid: 'a', status: 7 }, null]))
  expect(downloadRecords.read()).toMatchObject([{ pid: '1', sid: 'a', status: -1 }])
  expect(device.disk.size).toBe(0)
})
