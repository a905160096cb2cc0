/*
 * Turns the room's chat events into bubbles beside the players, and sends what the user writes or
 * picks. Sending shows no bubble by itself: a bubble comes from a chat event, for the user's own
 * lines too. A quick phrase is played as it is sent, and ownVoice keeps that playback until the
 * event arrives, so that the bubble can last as long as the voice. What others say is spoken on
 * arrival, if the settings allow it.
 */
import { onScopeDispose, proxyRefs, reactive, ref } from 'vue'
import { systemClock } from '@/core/clock'
import { pause } from '@/core/late'
import { succeeded } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { toUserErrorText } from '@/network/user-error-text'
import type { RoomChatMessage } from '@/services/play/chat/room-chat'
import { isEmojiLine } from '@/services/play/chat/room-emoji'
import { roomQuickPhrases } from '@/services/sound/quick-phrases'
import { checkTextModeration, soundPlayer } from '@/wiring'
import type { RoomGame } from '../room-game'
import type { RoomTable } from '../table'

export type RoomChat = ReturnType<typeof useRoomChat>

const shownMs = 4000

/** The room's chat: what is written, what players say aloud, and the bubbles beside them. */
export function useRoomChat(game: RoomGame, table: RoomTable) {
  const { ctrl } = game
  const open = ref(false)
  /** What the user is writing. */
  const text = ref('')
  const floats: Record<'top' | 'bottom', RoomChatMessage | null> = reactive({ top: null, bottom: null })
  /** The phrase that the user has just said: it was heard when he sent it. */
  let ownVoice: { name: string; done: Promise<void> } | null = null
  let lastVoice = ''
  let isGone = false

  // A showFloat may still be waiting when the scope ends; the flag keeps it from changing the
  // bubbles afterwards.
  onScopeDispose(() => void (isGone = true))

  ctrl.on('chat', (message) => {
    // Who watches has the chat before him.
    if (open.value || table.isSpectator) ctrl.markChatRead()
    // A message without a chair has no side for a bubble, but it has already counted as read above
    // if the chat is in view.
    if (message.chairId === null) return
    // Black sits on chair 1. With mySide 'black', a message from chair 1 goes to the bottom and
    // one from chair 0 to the top; for red it is the other way round.
    const isOwn = !table.isSpectator && message.chairId === (game.state.mySide === 'black' ? 1 : 0)
    if (isOwn) void showFloat('bottom', message, takeOwnVoice(message))
    else if (soundPlayer.getSettings().recvMsg) void showFloat('top', message, speak(message))
  })

  function takeOwnVoice({ name }: RoomChatMessage): Promise<void> | null {
    // A message with another name leaves the voice for the one it belongs to. A match hands it
    // over once, so a later repeat of the phrase doesn't wait for an old playback.
    if (!ownVoice || ownVoice.name !== name) return null
    const { done } = ownVoice
    ownVoice = null
    return done
  }

  function speak(message: RoomChatMessage): Promise<void> | null {
    if (isEmojiLine(message)) return null
    // A message without a name is looked up by its text among the quick phrases. Free text matches
    // none, gives "" and stays silent.
    const name = message.name || roomQuickPhrases.find(({ text }) => text === message.content)?.name || ''
    // Name and time together identify a message, so one that is delivered twice in a row is spoken
    // once.
    const key = `${name}:${message.ts}`
    if (!name || key === lastVoice) return null
    lastVoice = key
    return soundPlayer.playQuickVoice(name)
  }

  /** As long as its voice, until the next one on this side. */
  async function showFloat(side: 'top' | 'bottom', message: RoomChatMessage, voice: Promise<void> | null): Promise<void> {
    floats[side] = message
    // The longer one counts: with a voice of six seconds the bubble stays for six, with a shorter
    // one or null for the four of shownMs.
    await Promise.all([pause(systemClock, shownMs), voice])
    // A newer message may have taken this side during the wait, and its bubble must stay. The
    // fields are compared because `floats` is reactive and returns a proxy, which is never
    // identical to the `message` that was stored.
    if (!isGone && floats[side]?.ts === message.ts && floats[side].content === message.content) floats[side] = null
  }

  async function send(content: string, name = ''): Promise<void> {
    try {
      const reply = await ctrl.sendRoomChat(content, name)
      if (!succeeded(reply)) toast(reply.message || '发送失败')
    } catch (error) {
      toast(toUserErrorText(error))
    }
  }

  return proxyRefs({
    open,
    text,
    floats,
    openChat(): void {
      open.value = true
      ctrl.markChatRead()
    },
    close: () => void (open.value = false),
    /** Whoever is writing may finish. */
    closeUnlessWriting: () => void (open.value = open.value && text.value.trim() !== ''),
    async onSendChatText(typed: string): Promise<void> {
      open.value = false
      const line = typed.trim()
      if (!line) return toast('消息为空')
      const { pass, message } = await checkTextModeration(line)
      if (pass) await send(line)
      else toast(message || '内容未通过审核')
    },
    onSendQuick({ name, text }: { name: string; text: string }): void {
      open.value = false
      const done = soundPlayer.playQuickVoice(name)
      // Noted before the send, so that the chat event finds it. When there is no playback, this
      // also clears the note of an earlier phrase.
      ownVoice = done && { name, done }
      void send(text, name)
    },
    onSendEmoji(name: string): void {
      open.value = false
      // The emoji's name is the content, and the name field gets the prefixed form: 'a' is sent
      // with content 'a' and name 'imga'.
      void send(name, `img${name}`)
    },
  })
}
