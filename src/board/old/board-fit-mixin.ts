import { markRaw } from 'vue'
import { Newest } from '@/core/late'
import { onResize, windowInfo } from '@/kit/device'
import { pageMixin } from '@/kit/pages'
import { measure } from '@/kit/view'
import { scene } from './geometry'
import type { BoardPage } from './board-main-mixin'

const aspect = scene.height / scene.width
const widest = 768
const narrowest = 280
const passes = 3

/** The width of a board that fills its column: the window less `reserve`, and at most `stageCap` when that is above 0. */
export function boardColumnWidth(reserve: number, stageCap = 0): number {
  const column = Math.min((windowInfo().width || 375) - reserve, widest)
  return stageCap > 0 ? Math.min(column, stageCap) : column
}

/**
 * Sizes the board of a page. It fills its column, and shrinks until the whole page fits (`boardFitRoot`, with the
 * page's content in a `BoardRoot`) or until it fits the element of `stageSelector`.
 */
export interface BoardFit {
  boardColReserve: number
  stageSelector: string
  /** What the last fit allows; 0 is no limit. */
  stageCapW: number
  boardFitRoot: boolean
  /** The page is too high even with the smallest board: it scrolls. */
  boardFitScroll: boolean
  boardFits: Newest
  boardResizeEnd: (() => void) | null
  boardColWidth(): number
  boardColHeight(): number
  /** Before the board starts, and whenever the page's layout changes. */
  recomputeBoardSize(): void
  fitBoardToRoot(): Promise<void>
  fitBoardToStage(): Promise<void>
}

export interface FittedBoardPage extends BoardPage, BoardFit {
  /** True while the stage must not limit the board. */
  stageFitBlocked?(): boolean
}

export const boardFitMixin = pageMixin<FittedBoardPage, BoardFit>({
  data: () => ({
    boardColReserve: 16,
    stageSelector: '',
    stageCapW: 0,
    boardFitRoot: false,
    boardFitScroll: false,
    boardFits: markRaw(new Newest()),
    boardResizeEnd: null,
  }),

  mounted() {
    this.boardResizeEnd = onResize(() => this.recomputeBoardSize())
  },

  beforeUnmount() {
    this.boardResizeEnd?.()
    this.boardFits.cancel()
  },

  methods: {
    boardColWidth() {
      return boardColumnWidth(this.boardColReserve, this.stageCapW)
    },

    boardColHeight() {
      return Math.round(this.boardPixelW * aspect)
    },

    recomputeBoardSize() {
      if (this.boardFitRoot) this.stageCapW = 0
      this.boardPixelW = this.boardColWidth()
      this.boardPixelH = this.boardColHeight()
      if (this.stageSelector) void this.fitBoardToStage()
      else if (this.boardFitRoot) void this.fitBoardToRoot()
    },

    async fitBoardToRoot() {
      const isNewest = this.boardFits.begin()
      const overflow = () => {
        const [root] = measure(this, '.pc-root')
        const [start] = measure(this, '.board-fit-start')
        const [end] = measure(this, '.board-fit-end')
        return root && start && end ? end.top - start.top - root.height : 0
      }
      await this.$nextTick()
      for (let pass = 0; pass < passes && isNewest(); pass += 1) {
        const excess = overflow()
        if (excess <= 1) break
        const shrunk = Math.floor(((this.boardPixelH - excess) * this.boardPixelW) / this.boardPixelH)
        this.stageCapW = Math.min(Math.max(shrunk, narrowest), this.boardPixelW)
        const width = this.boardColWidth()
        if (width === this.boardPixelW) break
        this.boardPixelW = width
        this.boardPixelH = this.boardColHeight()
        await this.$nextTick()
      }
      if (isNewest()) this.boardFitScroll = overflow() > 1
    },

    async fitBoardToStage() {
      await this.$nextTick()
      if (this.stageFitBlocked?.()) return
      const [stage] = measure(this, this.stageSelector)
      const cap = stage ? Math.floor(stage.height / aspect) : 0
      if (!cap || cap === this.stageCapW) return
      this.stageCapW = cap
      this.boardPixelW = this.boardColWidth()
      this.boardPixelH = this.boardColHeight()
    },
  },
})

/** After `boardFitMixin`, for a page that must fit as a whole. */
export const boardFitRootMixin = pageMixin<FittedBoardPage>({
  data: () => ({ boardFitRoot: true }),
})
