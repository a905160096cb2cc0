/*
 * Writes chat places as names and reads them back; a space inside a channel must survive.
 */
import { expect, it } from 'vitest'
import { formatChatName, parseChatName, type ChatPlace } from './chat-name'

it.each<ChatPlace>([{ type: 'user', channel: '5' }, { type: 'association', channel: '100008 1' }])('reads what it has written of $type', (place) => {
  expect(parseChatName(formatChatName(place))).toEqual(place)
})
