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
