import { computed, proxyRefs, ref, watch } from 'vue'
import { Newest } from '@/core/late'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { toUserErrorText } from '@/network/user-error-text'
import { handleCollectLimitError } from '@/services/membership/collect-limit'
import { recordService, roomService } from '@/wiring'
import type { RoomSettle } from '../result/settle'
import type { RoomGame } from '../room-game'

/** Collects the game that one watches: its record is promised while it goes on, and can be had when it has ended. */
export function useGameFavor(game: RoomGame, end: Pick<RoomSettle, 'spectResult'>) {
  /** What the server has said last about this game. */
  const answered = ref<boolean | null>(null)
  const favored = computed(() => answered.value ?? Boolean(game.state.playData?.isCollect))
  const games = new Newest()
  let isCurrent = games.begin()
  let busy = false

  // The next game may begin while the result of the last one is still read.
  watch([() => game.state.gameOver, () => end.spectResult.text], ([over, text]) => {
    if (text) return void (answered.value = favored.value)
    if (over) return
    isCurrent = games.begin()
    answered.value = null
  })

  async function toggle(request: () => Promise<ResultRecord<{ isCollect: 0 | 1 }>>, done: string, undone: string): Promise<void> {
    if (busy) return
    busy = true
    const isSameGame = isCurrent
    try {
      const reply = await request()
      if (succeeded(reply)) {
        const isCollected = Boolean(reply.data.isCollect)
        if (isSameGame()) answered.value = isCollected
        toast(isCollected ? done : undone)
      } else if (!handleCollectLimitError(reply)) toast(reply.message || '操作失败')
    } catch (error) {
      toast(toUserErrorText(error))
    } finally {
      busy = false
    }
  }

  return proxyRefs({
    favored,
    promise: () => toggle(() => roomService.collect(), '已预约收藏棋谱', '已取消预约'),
    async collect(): Promise<void> {
      const { chessid } = end.spectResult
      if (chessid <= 0) return toast('棋谱尚未生成')
      await toggle(() => recordService.userCollect({ chessid }), '收藏成功', '取消收藏')
    },
  })
}
