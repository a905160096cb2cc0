import { expect, it, vi } from 'vitest'
import { androidApiLevel, androidPermissionsFor } from '@/kit/permissions'
import { actionSheet, settleAction } from '@/utils/action-sheet'
import { pickImage } from './image-source'

/**
 * Hoisted because vitest moves the mock above the imports, where an ordinary constant would not
 * exist yet.
 */
const picked = vi.hoisted((): string[] => [])
vi.mock('@/kit/files/images', () => ({
  pickImages: async (_count: number, source: string) => {
    picked.push(source)
    return []
  },
}))

// The second question settles the first without a choice, so that call gives [] and the picker has
// not run; index 0 then stands for the camera.
it('asks one question at a time: a new one ends the one before', async () => {
  settleAction(1)
  const first = pickImage()
  const second = pickImage()
  expect(await first).toEqual([])
  expect([actionSheet.items, picked]).toEqual([['拍摄', '从相册选择'], []])
  settleAction(0)
  await second
  expect([actionSheet.resolve, picked]).toEqual([null, ['camera']])
})

it('names the permissions that each Android knows', () => {
  expect(['4.4', '5', '10', '13', '15', ''].map(androidApiLevel)).toEqual([19, 21, 29, 33, 35, 0])
  const names = (...question: Parameters<typeof androidPermissionsFor>) => androidPermissionsFor(...question).map((name) => name.replace('android.permission.', ''))
  expect(names(['camera', 'album', 'camera'], 34)).toEqual(['CAMERA', 'READ_MEDIA_IMAGES'])
  expect(names(['album', 'storage-write'], 29)).toEqual(['READ_EXTERNAL_STORAGE'])
  expect(names(['storage-write'], 28)).toEqual(['WRITE_EXTERNAL_STORAGE'])
})
