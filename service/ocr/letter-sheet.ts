// The letters that stand on pieces, as `npm run letters` draws them and the reader of photos knows them.

/** Pixels of a letter's square; its sides touch the inside of the piece's ring. */
export const letterSize = 24

/** What stands on the app's own pieces. */
export const ownPieces = [...'rncbapkRNCBAPK']

/** What stands on others; where a letter is cut into both sides' pieces, their colour tells whose one is. */
export const otherPieces: readonly (readonly [letter: string, pieces: string])[] = [
  ['車', 'rR'], ['车', 'rR'], ['俥', 'R'], ['馬', 'nN'], ['马', 'nN'], ['傌', 'N'], ['砲', 'cC'], ['炮', 'cC'], ['包', 'c'],
  ['象', 'b'], ['相', 'B'], ['士', 'a'], ['仕', 'A'], ['卒', 'p'], ['兵', 'P'], ['將', 'k'], ['将', 'k'], ['帥', 'K'], ['帅', 'K'],
]

/** A row of the sheet for each, after the one of the app's own. */
export const otherFonts = ['LXGW WenKai', 'Noto Serif CJK TC', 'Noto Sans CJK TC']
