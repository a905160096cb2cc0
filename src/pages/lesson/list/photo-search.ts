/*
 * Turns a photo of a board into a filter for the lesson list and a count of the lessons that show
 * the very position. `capture` reads the board, classifies it, sets `photo`, has the page show the
 * matching category and then calls `lookUp`, which asks once for each side to move. `photo` and
 * `hits` are the shared state: the count, the side and the failure shown all derive from `hits`,
 * and the handoffs to other pages take the board from `photo`.
 */
import { computed, onScopeDispose, proxyRefs, shallowRef } from 'vue'
import { useReload } from '@/components/reload'
import { Newest } from '@/core/late'
import { succeeded } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { isUndecided } from '@/network/api/api-reply'
import type { LessonCategory } from '@/network/lessons/lesson-rows'
import { lessonsByFenRows } from '@/network/lessons/position-lessons'
import { boardRecognition, treeService } from '@/page-services'
import type { Board, Side } from '@/rules/board'
import { fenWithClocks } from '@/rules/game-line'
import { formatPosition, type Position } from '@/rules/position'
import { classifyPosition } from '@/rules/position-class'
import type { Reading } from '@/services/recognition/board-recognition'
import { handoffToAnalyse, handoffToOpeningTree } from '@/utils/handoff'
import { navigatePage } from '@/utils/navigation'
import { trackEvent } from '@/utils/usage/track'
import {
  usageEventPhotoLessonCapture, usageEventPhotoLessonClassify, usageEventPhotoLessonExact, usageEventPhotoLessonOpen, usageEventPhotoLessonRecognize,
} from '@/utils/usage/usage-events'
import { ensureSocketConnected, requireLogin } from '@/wiring'
import { matchCategory, photoText } from './photo-result'

interface Photo {
  board: Board
  /** It was taken from black's side. */
  turned: boolean
  title: string
  sub: string
}

/** How many lessons show the position, by who is to move; null: nobody knows. */
type Hits = Record<Side, number | null>

interface Shop {
  categories(): Promise<readonly LessonCategory[]>
  /** Without `cat` the kind of lessons stays as it is. */
  show(filters: { keyword?: string; sort: string; cat?: number | string }): void
}

export type PhotoSearch = ReturnType<typeof usePhotoSearch>

/** Finds the lessons for a photo of a board: those that show its position, and those of its kind. */
export function usePhotoSearch({ categories, show }: Shop) {
  const photo = shallowRef<Photo | null>(null)
  /** null while it is looked up. */
  const hits = shallowRef<Hits | null>(null)
  // Lets only the latest lookup write to `hits`; closing or leaving the page cancels it as well.
  const newest = new Newest()
  onScopeDispose(() => newest.cancel())
  // The condition holds only with a photo and a count that stayed unknown; during a lookup `hits`
  // is null, which gives an empty list and so false.
  useReload(() => lookUp(), () => photo.value && Object.values(hits.value ?? {}).includes(null))

  // The photo doesn't tell who is to move, so the side with more lessons is taken. Red wins a tie,
  // and an unknown count weighs as 0: null for red and 2 for black gives black.
  const side = computed((): Side => ((hits.value?.black ?? 0) > (hits.value?.red ?? 0) ? 'black' : 'red'))
  // With 3 for red and null for black this is 3 and `failed` stays false; with 0 and null `failed`
  // is true, since the missing answer might have held some.
  const count = computed(() => hits.value?.[side.value] ?? 0)

  // An undecided reply or a thrown error gives null, which is kept apart from 0 so that the user
  // can try again.
  async function countLessons(position: Position): Promise<number | null> {
    try {
      const reply = await treeService.getQpzj({ type: 'all', lid: 0, infoUid: 0, op: 'getLessonsByFen', fen: fenWithClocks(position, []) })
      return isUndecided(reply) ? null : lessonsByFenRows(succeeded(reply) ? reply.data : null).length
    } catch {
      return null
    }
  }

  async function lookUp(): Promise<void> {
    if (!photo.value) return
    const { board } = photo.value
    // Begun before the first wait, so that a lookup started later outdates this one.
    const isNewest = newest.begin()
    hits.value = null
    // A failed connection doesn't end the lookup: both requests still run, and their own failures
    // come out as null.
    await ensureSocketConnected().catch(() => {})
    const [red, black] = await Promise.all([countLessons({ board, side: 'red' }), countLessons({ board, side: 'black' })])
    // The photo may have been closed or replaced during the wait; these counts would then belong
    // to another board.
    if (!isNewest()) return
    hits.value = { red, black }
    trackEvent(usageEventPhotoLessonExact, { hits_w: red ?? 0, hits_b: black ?? 0, failed: red === null && black === null ? 1 : 0 })
  }

  async function capture(source: 'nav' | 'panel'): Promise<void> {
    trackEvent(usageEventPhotoLessonCapture, { source })
    const read = await boardRecognition.readPosition(trackReading)
    // Without a reading it ends quietly; a reading without a position gets a message.
    if (!read) return
    if (!read.position) return toast('识别结果不是合法局面，请正对棋盘重拍')
    const { board } = read.position
    const kind = classifyPosition(board)
    const offered = await categories()
    const category = matchCategory(kind, offered)
    photo.value = { board, turned: read.reverse, ...photoText(kind, category?.name ?? '') }
    // Without a match `cat` is left out altogether, so the list keeps its kind of lessons while
    // the keyword is cleared.
    show({ keyword: '', sort: 'person', ...(category && { cat: category.id }) })
    // `matchCategory` hands back one of the offered objects themselves, so `includes` can tell a
    // first level from a second by identity.
    trackEvent(usageEventPhotoLessonClassify, {
      phase: kind.phase, family: kind.opening?.name ?? '', second_cat: kind.opening?.family ?? '', pieces: kind.pieces,
      level: category ? (offered.includes(category) ? 'first' : 'second') : 'none', confidence: kind.phase === 'opening' ? 'high' : 'low',
    })
    // Needs `photo` to be set. It empties `hits` before its first wait, so an earlier photo's
    // count isn't left beside the new board.
    await lookUp()
  }

  return proxyRefs({
    photo,
    /** How many lessons show the position. */
    count,
    lookingUp: computed(() => hits.value === null),
    /** Nobody knows whether there are any. */
    failed: computed(() => count.value === 0 && hits.value !== null && Object.values(hits.value).includes(null)),
    capture,
    // The lookup runs at once when the login is there, otherwise from `resume`.
    retry(): void {
      if (requireLogin({ resume: () => void lookUp() })) void lookUp()
    },
    close(): void {
      // Cancelled first, or an answer still on its way would fill `hits` for a photo that is gone.
      newest.cancel()
      photo.value = null
      trackEvent(usageEventPhotoLessonOpen, { target: 'close' })
      show({ cat: 0, sort: 'all' })
    },
    analyse(): void {
      if (!photo.value) return
      trackEvent(usageEventPhotoLessonOpen, { target: 'analyse' })
      // Red is put down as the side to move whatever the counts say; `flip` only turns the board
      // to the way it was photographed.
      handoffToAnalyse({ fen: formatPosition({ board: photo.value.board, side: 'red' }), flip: photo.value.turned })
      void navigatePage('/pages/analyse/index', '无法打开复盘')
    },
    /** To what is taught about the position. */
    openLessons(): void {
      if (!photo.value) return
      const { board, turned } = photo.value
      trackEvent(usageEventPhotoLessonOpen, { target: 'tree' })
      // Here the side with more lessons goes along, so the tree opens on the position that `count`
      // speaks of.
      handoffToOpeningTree({ initFen: formatPosition({ board, side: side.value }), firstHand: turned ? 2 : 0 })
      void navigatePage(`/pages/practice/tree?cateType=all&src=photo&role=${turned ? 'b' : 'r'}&name=${encodeURIComponent('拍照识课')}`, '无法打开搜课页')
    },
  })
}

function trackReading({ ok, needsCorners, byCorners, ms }: Reading): void {
  trackEvent(usageEventPhotoLessonRecognize, { ok: ok ? 1 : 0, need_corners: needsCorners ? 1 : 0, ms, ...(byCorners && { corners: 1 }) })
}
