import { systemClock, type Clock } from '@/core/clock'
import { EventEmitter, type Handler } from '@/core/event-emitter'
import type { FieldsOf } from '@/core/json'
import { pause } from '@/core/late'
import { errnoBusy } from '@/core/protocol/errno'
import { succeeded } from '@/core/protocol/result'
import type { GameTree, LessonTree, Role, TreeGame } from '@/core/protocol/trees'
import { dataOf } from '@/network/api/api-reply'
import type { EngineService } from '@/network/play/engine-service'
import type { TreeService } from '@/network/practice/tree-service'
import { fenWithClocks } from '@/rules/game-line'
import { mayPlay } from '@/rules/legality'
import { joinStep4, parseMoveCoords, type MovePoints } from '@/rules/move-text'
import { formatPosition, positionAfter, startPosition, type Position } from '@/rules/position'
import type { ListPage } from '@/utils/paged-list'
import { readLayer, type TreeMoveItem } from './opening-layer'

/** Whose games, or which lessons. */
export interface TreeSource {
  cateType: GameTree | LessonTree
  /** The player or the lesson; 0 for what all share. */
  infoUid: number
  /** Whose wins are counted as wins. */
  role: Role
}

export interface OpeningTreeState {
  ready: boolean
  position: Position
  lastMove: MovePoints | null
  items: readonly TreeMoveItem[]
  /** The move to go on with: the one that was taken back, else the commonest; -1 without any. */
  activeIndex: number
  loading: boolean
  /** The moves could not be read: `reload` tries again. */
  loadError: boolean
  canPrev: boolean
  /** As red sees it; that of an earlier position until this one has its own. */
  score: number | null
}

interface OpeningTreeEvents {
  state: OpeningTreeState
  /** Something to tell the user. */
  notice: { message: string }
}

interface OpeningTreeOptions {
  trees: Pick<TreeService, 'getUserTree' | 'getQpzj' | 'getChessesByFen'>
  engine: Pick<EngineService, 'getScore'>
  ensureConnected(): Promise<void>
  clock?: Clock
}

/** A position on the walk. What is asked about it is written here, wherever the user is by then. */
interface Place {
  position: Position
  /** What led here, four digits; "" at the root. */
  move: string
  /** Which of the moves since the root took a piece. */
  captures: readonly boolean[]
  /** Null until the service has told it. */
  layer: TreeMoveItem[] | null
  active: number
  loading: boolean
  score: number | null
  scoring: boolean
}

/** As many moves as the service may want to know. */
const mostMoves = 20
const busyMs = 2000

/** A walk through the moves that were played, or are taught, from position to position. */
export class OpeningTreeSession {
  private readonly options: OpeningTreeOptions
  private readonly events = new EventEmitter<OpeningTreeEvents>()
  private source: TreeSource = { cateType: 'players', infoUid: 0, role: 'r' }
  /** Also what lies ahead after steps back. */
  private line = [placeAt(startPosition)]
  private stepIndex = 0
  private ready = false

  constructor(options: OpeningTreeOptions) {
    this.options = options
  }

  onStateChange(handler: Handler<OpeningTreeState>): () => void {
    return this.events.on('state', handler)
  }

  onNotice(handler: Handler<OpeningTreeEvents['notice']>): () => void {
    return this.events.on('notice', handler)
  }

  init(source: TreeSource, root = startPosition): void {
    this.source = source
    this.ready = true
    this.startFrom(root)
  }

  getState(): OpeningTreeState {
    const { ready, place, stepIndex } = this
    const known = this.line.slice(0, stepIndex + 1).filter(({ score }) => score !== null)
    return {
      ready,
      position: place.position,
      lastMove: parseMoveCoords(place.move),
      items: place.layer ?? [],
      activeIndex: place.layer?.length ? place.active : -1,
      loading: place.loading,
      loadError: ready && !place.layer && !place.loading,
      canPrev: stepIndex > 0,
      score: known.at(-1)?.score ?? null,
    }
  }

  /** Also after going back to the root. */
  hasMoves(): boolean {
    return this.line.length > 1
  }

  currentTotalFen(): string {
    return totalFen(this.place)
  }

  /** The position after a move, as the service wants it. */
  nodeTotalFen(move: string): string {
    return totalFen(placeAfter(this.place, move) ?? this.place)
  }

  selectNode(index: number): void {
    const item = this.place.layer?.[index]
    if (item) this.advance(item.move4)
  }

  goNext(): void {
    this.selectNode(this.place.active)
  }

  goPrev(): boolean {
    if (this.stepIndex === 0) return false
    this.stepIndex -= 1
    this.reload()
    return true
  }

  tryUserMove(move: MovePoints): boolean {
    const { from, to } = move
    if (!this.ready || !mayPlay(this.place.position, move)) return false
    this.advance(joinStep4(from.x, from.y, to.x, to.y))
    return true
  }

  startFrom(root: Position): void {
    this.line = [placeAt(root)]
    this.stepIndex = 0
    this.reload()
  }

  /** Asks for what isn't known of the position on screen. */
  reload(): void {
    const { place } = this
    if (!place.layer && !place.loading) void this.fetchTree(place)
    if (place.score === null && !place.scoring) void this.fetchScore(place)
    this.events.emit('state', this.getState())
  }

  /** Games that went on with a move. */
  async fetchRelatedChesses(move: string, page: number): Promise<ListPage<FieldsOf<TreeGame>>> {
    const { cateType: type, infoUid, role } = this.source
    if (isLessonTree(type)) return { rows: [], finished: true }
    const fen = this.nodeTotalFen(move)
    await this.options.ensureConnected()
    return this.options.trees.getChessesByFen({ fen, type, infoUid, role, page })
  }

  destroy(): void {
    this.ready = false
    this.events.off()
  }

  private get place(): Place {
    return this.line[this.stepIndex]
  }

  private advance(move: string): void {
    const { place, line } = this
    const next = placeAfter(place, move)
    if (!next) return
    const index = place.layer?.findIndex(({ move4 }) => move4 === move) ?? -1
    if (index >= 0) place.active = index
    this.stepIndex += 1
    if (this.place?.move !== move) this.line = [...line.slice(0, this.stepIndex), next]
    this.reload()
  }

  private async fetchTree(place: Place): Promise<void> {
    place.loading = true
    const { trees, ensureConnected, clock = systemClock } = this.options
    const { cateType: type, infoUid, role } = this.source
    const fen = totalFen(place)
    const moves = this.line.slice(1, mostMoves + 1).map(({ move }) => move)
    let trouble = ''
    try {
      await ensureConnected()
      const ask = () => (isLessonTree(type) ? trees.getQpzj({ type, infoUid, op: 'getMoves', fen }) : trees.getUserTree({ type, infoUid, fen, role, moves }))
      let reply = await ask()
      // A new service takes its games in first.
      while (Number(reply.errno) === errnoBusy) {
        await pause(clock, busyMs)
        if (!this.ready || place !== this.place) break
        reply = await ask()
      }
      if (succeeded(reply)) place.layer = readLayer(reply.data, place.position.board)
      else trouble = reply.message || '开局树查询失败'
    } catch {
      trouble = '网络异常，请稍后重试'
    }
    place.loading = false
    if (place !== this.place) return
    this.events.emit('state', this.getState())
    if (trouble) this.events.emit('notice', { message: trouble })
  }

  /** The bar beside the board can do without: nobody is told when there is none. */
  private async fetchScore(place: Place): Promise<void> {
    place.scoring = true
    const movesIndex = this.stepIndex + (this.line[0].position.side === 'black' ? 1 : 0)
    const reply = await this.options.ensureConnected()
      .then(() => this.options.engine.getScore({ board: formatPosition(place.position), movesIndex }))
      .catch(() => null)
    place.scoring = false
    const score = reply && dataOf(reply).score
    if (typeof score !== 'number' || !Number.isFinite(score)) return
    place.score = score
    if (place === this.place) this.events.emit('state', this.getState())
  }
}

export function isLessonTree(type: TreeSource['cateType']): type is LessonTree {
  return type === 'all' || type === 'l'
}

function placeAt(position: Position, move = '', captures: readonly boolean[] = []): Place {
  return { position, move, captures, layer: null, active: 0, loading: false, score: null, scoring: false }
}

/** Null for a move of no piece. */
function placeAfter({ position, captures }: Place, move: string): Place | null {
  const points = parseMoveCoords(move)
  const { board } = position
  if (!points || !board[points.from.y][points.from.x]) return null
  return placeAt(positionAfter(position, points), move, [...captures, board[points.to.y][points.to.x] !== ''])
}

function totalFen({ position, captures }: Place): string {
  return fenWithClocks(position, captures)
}
