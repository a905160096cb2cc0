/**
 * Cuts paths into name and extension and decides by the extension alone whether a file is worth
 * reading.
 */
export const recordFileExtensions = ['cbl', 'cbr', 'cbf', 'pgn', 'xqf']

export const unsupportedFormatMessage = '暂不支持该文件格式（支持 CBL / CBR / CBF / PGN / XQF）'

export const recordFileMaxBytes = 32 * 1024 * 1024

function fileNameOf(path: string): string {
  // Without a slash both searches give -1, and the slice starts at 0.
  return path.slice(Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1)
}

/** Names a library that has no name of its own. */
export function recordBaseName(path: string): string {
  const name = fileNameOf(path)
  const dot = name.lastIndexOf('.')
  return (dot < 0 ? name : name.slice(0, dot)) || '棋谱'
}

export function fileExtensionOf(path: string): string {
  const name = fileNameOf(path)
  const dot = name.lastIndexOf('.')
  return dot < 0 ? '' : name.slice(dot + 1).toLowerCase()
}

export function isAcceptedRecordName(path: string): boolean {
  // Names with no extension, .txt and .xml say nothing certain, so the content decides later.
  return ['', 'txt', 'xml', ...recordFileExtensions].includes(fileExtensionOf(path))
}
