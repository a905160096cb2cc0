import { pickFiles } from '@/kit/files/files'
import { painted } from '@/kit/screen/frames'
import type { RecordFile } from '@/records/game-record'
import { RecordImportError } from '@/records/record-import-error'
import { isAcceptedRecordName, recordFileMaxBytes, unsupportedFormatMessage } from '@/records/record-name'

/** Lets the user choose a file with games; null when he doesn't. */
export async function pickRecordFile(): Promise<File | null> {
  // Phones know no kinds for these files: everything can be chosen.
  const [file] = await pickFiles()
  if (!file) return null
  if (!isAcceptedRecordName(file.name)) throw new RecordImportError(unsupportedFormatMessage)
  if (file.size > recordFileMaxBytes) throw new RecordImportError(`文件太大（上限 ${recordFileMaxBytes / 1024 / 1024}MB）`)
  return file
}

/** It comes with the first file. */
export const loadRecordReader = () => import('@/records/read-record-file')

/** A large file takes a while: what says so is drawn first. */
export async function readPickedRecord(file: File, { readRecordFile }: Awaited<ReturnType<typeof loadRecordReader>>): Promise<RecordFile> {
  const [buffer] = await Promise.all([file.arrayBuffer(), painted()])
  return readRecordFile(new Uint8Array(buffer), file.name, { gbk: (bytes) => new TextDecoder('gbk').decode(bytes) })
}

export function recordErrorText(error: unknown): string {
  return error instanceof RecordImportError ? error.message : '棋谱读取失败'
}
