/*
 * Works out the coins to show during a rated game from three numbers the service sends and the
 * count of the player's own moves. The config is loaded when play begins, and the total is
 * recomputed from the move index rather than added up, so a reload or a move taken back gives the
 * right figure. After the game the settlement takes over: it hides the pendant and may offer to
 * double the gain for a watched video.
 */
import { computed, onScopeDispose, proxyRefs, ref, shallowRef, watch } from 'vue'
import { systemClock } from '@/core/clock'
import { toast } from '@/kit/dialogs'
import { loadCopperInit, type CopperConfig } from '@/network/wallet/copper-api'
import { canShowRewardedAd, showRewardedVideoAd } from '@/services/play/copper/rewarded-ad'
import { roomTypeRated } from '@/services/play/room-mode'
import { isCopperPendantShown, setCopperPendantShown } from '@/utils/kept/device-switches'
import { queueModal } from '@/utils/modal-queue'
import { currentUid } from '@/utils/stored'
import { api } from '@/wiring'
import type { RoomClocks } from '../clock/clocks'
import type { RoomSettle } from '../result/settle'
import type { RoomTable } from '../table'

const floatMs = 1200

interface Neighbours {
  table: Pick<RoomTable, 'roomMode' | 'roomPhase' | 'bottomSide' | 'movesIndex' | 'isSpectator'>
  clocks: Pick<RoomClocks, 'myClock' | 'isMyTurn'>
  end: Pick<RoomSettle, 'settle' | 'full'>
}

/** The coins that a player earns with each move of a rated game; the service counts them, this only shows it. */
export function useRoomCopper({ table, clocks, end }: Neighbours) {
  const config = shallowRef<CopperConfig | null>(null)
  const hidden = ref(!isCopperPendantShown())
  const isDoubled = ref(false)
  /** Why a move has brought nothing. */
  const copperFloat = ref('')
  let stopFloat = () => {}

  const isEarning = computed(() => table.roomMode === roomTypeRated && table.roomPhase === 'playing')

  watch(isEarning, async (earning) => {
    // A config once loaded is kept, so a later change of phase doesn't ask for it again.
    if (earning && !config.value) config.value = await loadCopperInit(api)
  }, { immediate: true })

  const hasPendant = computed(() => !hidden.value && !table.isSpectator && table.roomMode === roomTypeRated && !end.settle)

  // Red moves first: after 5 moves in all, red has made floor(6 / 2) = 3 and black floor(5 / 2) =
  // 2.
  const ownMoves = computed(() => Math.floor((table.movesIndex + (table.bottomSide === 'black' ? 0 : 1)) / 2))

  /** The service counts a game when it has ended, by the moves that stand then. */
  function totalAfter(moves: number): number {
    const { todayGain = 0, dayTotalCap = 0, stepCoin = 0 } = config.value ?? {}
    const total = todayGain + moves * stepCoin
    // With 98 gained, a cap of 100 and 3 a move, one move gives 101, cut to 100. The outer max
    // keeps a gain that is already above the cap from being shown lower.
    return dayTotalCap > 0 ? Math.max(todayGain, Math.min(total, dayTotalCap)) : total
  }

  watch(ownMoves, (moves, before) => {
    const { enabled, dayTotalCap = 0 } = config.value ?? {}
    // Measured before the move, because the move that reaches the limit has still brought
    // something.
    const isFull = dayTotalCap > 0 && totalAfter(before) >= dayTotalCap
    // Exactly one move more: a move taken back, or several arriving together, says nothing.
    if (enabled && isEarning.value && moves === before + 1 && isFull) showFloat('今日铜钱已达上限')
  })

  // Once the settlement is cleared, the next one can be doubled again.
  watch(() => end.settle, (settle) => {
    if (!settle) isDoubled.value = false
  })

  function showFloat(text: string): void {
    // An older timer would otherwise wipe the new text too early.
    stopFloat()
    copperFloat.value = text
    stopFloat = systemClock.after(floatMs, () => void (copperFloat.value = ''))
  }

  onScopeDispose(() => stopFloat())

  return proxyRefs({
    copperFloat,
    pendantShown: computed(() => config.value?.enabled === true && hasPendant.value),
    /** Also until it is known: nothing moves when it comes. */
    pendantPlace: computed(() => config.value?.enabled !== false && hasPendant.value),
    total: computed(() => totalAfter(ownMoves.value)),
    /** How much of the time for this move is used; full after it. */
    stepPct: computed(() => {
      const { steptime = 0, steptimeTotal = 0 } = clocks.myClock ?? {}
      // Off turn there is no running share to show: the bar is full once the player has moved and
      // empty before that.
      if (!clocks.isMyTurn || steptimeTotal <= 0) return ownMoves.value > 0 ? 1 : 0
      // With 15 of 60 seconds left this gives 0.75; the bounds hold it between 0 and 1 if the two
      // times disagree.
      return Math.min(1, Math.max(0, 1 - steptime / steptimeTotal))
    }),
    copperCanDouble: computed(() => {
      const { copper } = end.full ?? {}
      const { status, adpid } = config.value?.ad ?? { status: 0, adpid: '' }
      // At the day's limit a video would bring nothing.
      return !!copper && copper.gain > 0 && !copper.capped && copper.chessid > 0 && !isDoubled.value && status === 1 && canShowRewardedAd(adpid)
    }),
    async onCopperPendantHide(): Promise<void> {
      const content = '隐藏后本机对局中不再显示，铜钱照常计入；可在「设置 → 对弈设置 → 显示铜钱挂件」重新打开。'
      if (!(await queueModal({ title: '隐藏铜钱挂件', content }))) return
      setCopperPendantShown(false)
      hidden.value = true
    },
    async onCopperDouble(): Promise<void> {
      const chessid = end.full?.copper?.chessid
      if (!chessid || isDoubled.value) return
      // Set before the video opens, so a second tap returns above; it falls back if the video is
      // not watched to its end or fails.
      isDoubled.value = true
      try {
        const ad = { adpid: config.value?.ad.adpid ?? '', userId: currentUid(), extra: `double:${chessid}` }
        const { ended } = await showRewardedVideoAd(ad)
        isDoubled.value = ended
        toast(ended ? '翻倍奖励发放中（以到账为准）' : '看完视频才能领取翻倍哦')
      } catch (error) {
        isDoubled.value = false
        toast((error instanceof Error && error.message) || '广告播放失败')
      }
    },
  })
}
