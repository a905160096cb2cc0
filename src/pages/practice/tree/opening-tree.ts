/*
 * Connects an opening-tree session to Vue. The session does the walking and reports its state,
 * which is mirrored in a ref; position, last move and side to move are derived from that. Moves go
 * the other way, from the board into the session. It has to be used inside an effect scope, whose
 * end also ends the session.
 */
import { computed, onScopeDispose, proxyRefs, shallowRef } from 'vue'
import type { GameTree, LessonTree } from '@/core/protocol/trees'
import { toast } from '@/kit/dialogs'
import type { Query } from '@/kit/pages'
import { toRole } from '@/network/practice/tutor-rows'
import { treeService } from '@/page-services'
import type { MovePoints } from '@/rules/move-text'
import { formatPosition } from '@/rules/position'
import { showAiVipPaywall } from '@/services/membership/ai-vip-paywall'
import { gateOpeningTree } from '@/services/membership/purchase-gate'
import { OpeningTreeSession, type TreeSource } from '@/services/practice/opening-tree-session'
import { engineService, ensureSocketConnected, soundPlayer } from '@/wiring'

const cateTypes: readonly (GameTree | LessonTree)[] = ['players', 'all_s', 'user_s', 'user_AI', 'player', 'all_AI', 'all', 'l']

/**
 * Takes a source from the page's address and puts defaults for what doesn't fit: an unknown
 * `cateType` becomes 'players', and an `infoUid` such as 'abc' gives NaN and so 0.
 */
export function readTreeSource({ cateType, infoUid, role }: Query): TreeSource {
  return {
    cateType: cateTypes.find((type) => type === cateType) ?? 'players',
    infoUid: Number(infoUid) || 0,
    role: toRole(role),
  }
}

export type OpeningTree = ReturnType<typeof useOpeningTree>

/** A walk through a tree, as the board and the page's other features know it. */
export function useOpeningTree() {
  const session = new OpeningTreeSession({ trees: treeService, engine: engineService, ensureConnected: ensureSocketConnected })
  // A shallow ref notices a new object, not a change inside the old one, so a state altered in
  // place would not reach the page.
  const state = shallowRef(session.getState())
  session.onStateChange((next) => void (state.value = next))
  session.onNotice(({ message }) => {
    // The wording alone tells the notices apart: one that contains 开通VIP opens the paywall, the
    // others become a toast.
    if (message.includes('开通VIP')) void showAiVipPaywall(message, gateOpeningTree)
    else toast(message)
  })
  onScopeDispose(() => session.destroy())

  return proxyRefs({
    session,
    state,
    position: computed(() => (state.value.ready ? formatPosition(state.value.position) : '')),
    lastMove: computed(() => state.value.lastMove),
    mover: computed(() => (state.value.ready ? state.value.position.side : null)),
    // Returns what the session says of the attempt; a played move comes back to the board through
    // the state.
    play: (move: MovePoints) => session.tryUserMove(move),
    onPlayed: () => soundPlayer.playDrop(),
  })
}
