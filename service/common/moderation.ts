import { checkedTypes, type CheckedType } from '@/core/protocol/chat'
import { refuse } from '../core/refusal'
import { readPicture } from './picture'

/** As they are compared: in lower case, without blanks. */
const words: readonly string[] = [
  '傻逼', '傻b', '煞笔', '操你妈', '草你妈', '草泥马', '你妈死', '狗娘养', '婊子', '裸聊', '六合彩', '私彩', '赌球', '代开发票', '办假证', '刷单兼职',
]

/** Refuses a text that nobody should have to read. */
export function checkWords(text: string): void {
  // Full-width letters, blanks and what nobody sees are ways around the list.
  const plain = text.normalize('NFKC').toLowerCase().replace(/[\s\p{Cf}]+/gu, '')
  if (words.some((word) => plain.includes(word))) throw refuse('内容含有不文明或违规的词语，请修改后再发')
}

/** Refuse what "chat_check" is asked about; a picture comes as a data URL. */
export const contentChecks: Readonly<Record<CheckedType, (content: string) => unknown>> = {
  [checkedTypes.text]: checkWords,
  [checkedTypes.picture]: readPicture,
  [checkedTypes.nickname]: checkWords,
}
