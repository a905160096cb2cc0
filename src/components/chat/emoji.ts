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
const few = new RegExp(`^(?:${anyOf}){1,3}$`, 'u')

/** Of a text that is nothing but one to three of them: they are shown as they were picked. */
export function emojisAlone(text: string): typeof emojis {
  if (!few.test(text)) return []
  return (text.match(new RegExp(anyOf, 'gu')) ?? []).flatMap((character) => emojis.find((emoji) => emoji.character === character) ?? [])
}
