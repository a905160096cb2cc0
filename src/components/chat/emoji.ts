import { emojiImagePath, roomEmojiNames } from '@/services/play/chat/room-emoji'

/** In the order of the pictures. */
const characters = [
  ...['😁', '🙄', '😍', '😯', '😎', '😭', '🙃', '😣', '😘', '🤣', '🤔', '🤬', '😙', '🥳', '😴', '😝', '😤', '😂', '😱', '😢', '🤨'],
  ...['👏', '👊', '🤝', '👌', '👍', '👎', '✌', '🙏'],
  ...['❤️', '💔', '💯', '💣', '💩', '💢', '💋', '🇨🇳', '💨', '⚔'],
  ...['😿', '😻', '😽', '😾', '😸', '😺', '😹', '🙀', '😼', '🙉'],
]

/** What can be put into a text, each with the picture that its button shows. */
export const emojis = characters.map((character, index) => ({ character, picture: emojiImagePath(roomEmojiNames[index] ?? '') }))

const anyOf = characters.join('|')
const each = new RegExp(`(${anyOf})`, 'u')
const few = new RegExp(`^(?:${anyOf}){1,3}$`, 'u')

/** The words of a text and, between them, those that were picked here. */
export function splitAtEmojis(text: string): (string | (typeof emojis)[number])[] {
  return text.split(each).filter(Boolean).map((part) => emojis.find(({ character }) => character === part) ?? part)
}

/** Of a text that is nothing but one to three of them: they are shown as they were picked. */
export function emojisAlone(text: string): typeof emojis {
  return few.test(text) ? splitAtEmojis(text).filter((part) => typeof part !== 'string') : []
}
