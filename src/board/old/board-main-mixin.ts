import { markRaw } from 'vue'
import { systemClock } from '@/core/clock'
import { toast } from '@/kit/dialogs'
import { emit } from '@/kit/events'
import { pageMixin } from '@/kit/pages'
import type { BoardCommandMessage, BoardTap } from './command'
import { BoardMirror } from './board-mirror'
import { traceBoardStart } from './start-trace'

declare module '@/kit/events' {
  interface AppEvents {
    /** A board that could not be drawn. */
    'board:init-fail': { canvas: string; msg: string }
  }
}

/** How long after a start the newest message is sent once more, for a renderer that has given up or lost it. */
const nudgeDelays = [800, 1600, 3200, 6400]

/** What every page with a board has; `boardModule` draws what stands in `boardCmd`. */
export interface BoardMain {
  /** Null while there is no board. */
  boardRenderer: BoardMirror | null
  boardCmd: BoardCommandMessage | null
  /** The element that shows the board exists while this is true. */
  boardCanvasReady: boolean
  boardCanvasId: string
  boardPixelW: number
  boardPixelH: number
  boardHiddenAt: number
  boardNudges: (() => void)[]
  boardFailed: boolean
  /** In `onReady`, when the board has its size, with the id of its `BoardHost`. The answer can be used at once. */
  _initBoardRenderer(canvasId: string): BoardMirror
  /** In `onUnload`. */
  _destroyBoardRenderer(): void
  _scheduleBoardCmdNudge(): void
  _clearBoardCmdNudge(): void
  _resyncBoardOnShow(): void
  /** Called when the renderer has tried for the last time. */
  onBoardStartFailed(reason: string): void
}

/** What the page itself supplies. */
export interface BoardPage extends BoardMain {
  onBoardTap(tap: BoardTap): void
}

export const boardMainMixin = pageMixin<BoardPage, BoardMain>({
  data: () => ({
    boardRenderer: null,
    boardCmd: null,
    boardCanvasReady: false,
    boardCanvasId: 'chessBoard',
    boardPixelW: 0,
    boardPixelH: 0,
    boardHiddenAt: 0,
    boardNudges: [],
    boardFailed: false,
  }),

  onShow() {
    this._resyncBoardOnShow()
  },

  onHide() {
    this.boardHiddenAt = Date.now()
  },

  methods: {
    _initBoardRenderer(canvasId) {
      this.boardRenderer?.destroy()
      const board = markRaw(new BoardMirror())
      this.boardRenderer = board
      this.boardCanvasId = canvasId
      this.boardCanvasReady = true
      this.boardFailed = false
      traceBoardStart(canvasId, 'start')
      const cmdSink = (message: BoardCommandMessage) => {
        this.boardCmd = markRaw(message)
      }
      board.init({ width: this.boardPixelW, height: this.boardPixelH, cmdSink })
      this._scheduleBoardCmdNudge()
      return board
    },

    _destroyBoardRenderer() {
      this._clearBoardCmdNudge()
      this.boardRenderer?.destroy()
      this.boardRenderer = null
      // The element goes when it has handed on the last message.
      void this.$nextTick(() => {
        this.boardCanvasReady = this.boardRenderer !== null
      })
    },

    _scheduleBoardCmdNudge() {
      this._clearBoardCmdNudge()
      this.boardNudges = nudgeDelays.map((ms, index) =>
        systemClock.after(ms, () => {
          this.boardNudges = this.boardNudges.slice(1)
          if (this.boardRenderer && this.boardCmd) this.boardCmd = markRaw({ ...this.boardCmd, _nudge: index + 1 })
        }),
      )
    },

    _clearBoardCmdNudge() {
      for (const cancel of this.boardNudges) cancel()
      this.boardNudges = []
    },

    _resyncBoardOnShow() {
      if (!this.boardHiddenAt || !this.boardRenderer) return
      this.boardRenderer.requestRepaint()
      this._scheduleBoardCmdNudge()
    },

    onBoardStartFailed(reason) {
      // The next message starts the renderer again.
      if (this.boardNudges.length || this.boardFailed) return
      this.boardFailed = true
      traceBoardStart(this.boardCanvasId, `init-err:${reason}`)
      emit('board:init-fail', { canvas: this.boardCanvasId, msg: reason.slice(0, 120) })
      toast('棋盘初始化失败')
    },
  },
})
