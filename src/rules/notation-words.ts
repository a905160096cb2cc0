/*
 * Holds the vocabulary for reading and writing move notation. The maps built by byCharacter take
 * one character of input, in several scripts or spellings, to a piece letter, number, direction or
 * order. The name records and numeral strings go the other way, with a single spelling for each
 * value and side.
 */
import type { Side } from './board'

/** Forward, backward and sideways, as the side that moves sees it. */
export type MoveDir = '+' | '-' | '='

/** The place of a piece among its like: a number counts from the front, from 0. */
export type PieceOrder = 'front' | 'back' | 'middle' | number

function byCharacter<T>(groups: [characters: string, value: T][]): Map<string, T> {
  // Spreading the string makes one entry per character, so all four spellings of the chariot lead
  // to R.
  return new Map(groups.flatMap(([characters, value]) => [...characters].map((character) => [character, value] as const)))
}

export const chinesePieceLetters = byCharacter([
  ['车俥車伡', 'R'],
  ['马傌馬㐷', 'N'],
  ['相象', 'B'],
  ['仕士', 'A'],
  ['帅帥将將', 'K'],
  ['炮砲包', 'C'],
  ['兵卒', 'P'],
])

export const pieceLetterAliases = byCharacter([
  ['Kk', 'K'], ['Aa', 'A'], ['EeBb', 'B'], ['HhNn', 'N'], ['Rr', 'R'], ['Cc', 'C'], ['Pp', 'P'],
])

export const chineseNumerals = byCharacter([
  ['一１1', 1], ['二２2', 2], ['三３3', 3], ['四４4', 4], ['五５5', 5], ['六６6', 6], ['七７7', 7], ['八８8', 8], ['九９9', 9],
])

export const moveDirWords = byCharacter<MoveDir>([['进進', '+'], ['退', '-'], ['平', '=']])

export const orderWords = byCharacter<PieceOrder>([['前', 'front'], ['后後', 'back'], ['中', 'middle']])

type Names = Record<string, string | undefined>

export const redPieceNames: Names = { R: '车', N: '马', B: '相', A: '仕', K: '帅', C: '炮', P: '兵' }
export const blackPieceNames: Names = { R: '车', N: '马', B: '象', A: '士', K: '将', C: '炮', P: '卒' }

/**
 * Indexed by the number less one: file 2 is at index 1.
 */
export const writtenNumerals: Record<Side, string> = { red: '一二三四五六七八九', black: '１２３４５６７８９' }

export const moveDirNames: Record<MoveDir, string> = { '+': '进', '-': '退', '=': '平' }

export const ordinalNumerals = '一二三四五'
