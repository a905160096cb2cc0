import type { Group } from 'konva/lib/Group'
import type { Layer } from 'konva/lib/Layer'
import type { Image } from 'konva/lib/shapes/Image'
import type { Stage } from 'konva/lib/Stage'
import type { BoardView } from '@/board/board-view'
import { cellCentre, cellCorner, scene, tapAt, trayLetters, traySpot, type Spot } from '@/board/geometry'
import { emptyBoard } from '@/rules/board'
import { parseFenBoard } from '@/rules/fen'
import { turnPoint, type BoardPoint } from '@/rules/point'
import type { BoardArt } from './art'
import { drawTrayCount, EditTray } from './edit-tray'
import { Marks } from './marks'
import { countChanges, isSameSquare, pieceSet, seatPieces } from './pieces'
import { drawArrowBars, drawArrowLabels, drawBadge, type SeenArrow } from './review-drawing'
import { sharpArt } from './sharp-art'
import { Slides } from './slides'
import { giveCanvasBack, newCanvas, takeCanvas } from './spare-canvas'
import { lift, onPixels, pieceSprite, putSharp, type BoardEngine, type Sprite } from './sprites'
import { drawTarget } from './target-drawing'
import { noteDrawnBoard } from './visible-sprites'

interface BoardSceneOptions {
  host: HTMLDivElement
  engine: BoardEngine
  art: BoardArt
  onTap(place: BoardPoint | string): void
  /** Once for each new position, when its pieces stand. */
  onLanded(position: string): void
}

/** Two plies change four squares; what differs in more is another position. */
const mostSliding = 4

/** Where a finger was put down in the editor. */
interface Press {
  at: Spot
  place: BoardPoint | string
  /** It has taken along what lies there. */
  carries: boolean
}

/** Of the smallest board on which an arrow's letter can be read at its own size. */
const readableWidth = 420

/** Draws one board: what it was given last, to which the pieces are at most on their way. */
export class BoardScene {
  private readonly engine: BoardEngine
  private readonly host: HTMLDivElement
  private readonly art: BoardArt
  private readonly onTap: BoardSceneOptions['onTap']
  private readonly onLanded: BoardSceneOptions['onLanded']

  private readonly stage: Stage
  private readonly layer: Layer
  /** All that belongs to the board; the position editor draws it lower. */
  private readonly table: Group
  private readonly ground: Image
  private readonly topStrip: Image
  private readonly bottomStrip: Image
  private readonly marks: Marks
  private readonly tray: EditTray
  private readonly resting: Group
  private readonly flying: Group
  private readonly sprites: readonly Sprite[]
  private readonly slides: Slides
  private readonly resizes = new ResizeObserver(() => this.refreshScale())
  private readonly closing = new AbortController()

  /** Device pixels to one unit of the scene. */
  private pixels = 1
  private view: BoardView = { position: '' }
  private board = emptyBoard()
  private press: Press | null = null

  constructor({ engine, host, art, onTap, onLanded }: BoardSceneOptions) {
    this.engine = engine
    this.host = host
    this.art = art
    this.onTap = onTap
    this.onLanded = onLanded
    const size = { width: host.clientWidth, height: host.clientHeight }
    this.stage = new engine.Stage({ container: host, ...size, listening: false })
    this.layer = new engine.Layer({ listening: false })
    this.layer.canvas = takeCanvas(engine, size)
    this.stage.add(this.layer)
    this.table = this.addGroup(this.layer)

    const { pictures } = art
    this.ground = new engine.Image({ image: undefined })
    this.topStrip = new engine.Image({ image: pictures.border1, x: 39, y: 8, width: 642, height: 19 })
    this.bottomStrip = new engine.Image({ image: pictures.border2, x: 39, y: scene.height - 36, width: 642, height: 19 })
    this.table.add(this.ground)
    const under = this.addGroup(this.table)
    // The names of the files stay legible beside a marked piece.
    this.table.add(this.topStrip, this.bottomStrip)

    this.addDrawing((canvas) => drawArrowBars(canvas, this.seenArrows()))
    this.tray = new EditTray(engine, art, this.addGroup(this.table))
    this.resting = this.addGroup(this.table)
    this.addDrawing((canvas) => this.drawTrayCounts(canvas))
    this.flying = this.addGroup(this.table)
    this.addDrawing((canvas) => this.drawTargets(canvas))
    this.addDrawing((canvas) => this.drawHighlights(canvas))
    this.marks = new Marks({ engine, art, host, under, over: this.addGroup(this.table) })
    this.addDrawing((canvas) => this.drawReview(canvas))

    this.sprites = pieceSet.map((letter) => pieceSprite(engine, letter))
    this.resting.add(...this.sprites.map(({ node }) => node))
    this.slides = new Slides(() => void this.layer.draw())

    // Presses reach the element itself; the engine's own listeners would only slow down scrolling.
    this.stage.content.style.pointerEvents = 'none'
    const { signal } = this.closing
    host.addEventListener('pointerdown', (event) => this.pressed(event), { signal })
    host.addEventListener('pointermove', (event) => this.moved(event), { signal })
    host.addEventListener('pointerup', (event) => this.released(event), { signal })
    host.addEventListener('pointercancel', ({ isPrimary }) => void (isPrimary && (this.press = null)), { signal })
    this.refreshScale()
    this.resizes.observe(host)
    if (__TEST_HOOKS__) noteDrawnBoard(host, this.layer, this.ground)
  }

  destroy(): void {
    this.resizes.disconnect()
    this.closing.abort()
    this.slides.destroy()
    this.marks.destroy()
    giveCanvasBack(this.layer.canvas)
    // The engine empties the one that it finds.
    this.layer.canvas = newCanvas(this.engine)
    this.stage.destroy()
  }

  show(next: BoardView): void {
    const before = this.view
    this.view = { ...next }
    const isLaidOut = Boolean(next.turned) === Boolean(before.turned) && Boolean(next.editing) === Boolean(before.editing)
    if (!isLaidOut) this.layOut()
    if (next.position !== before.position) this.seat(next.position, isLaidOut)
    this.placeMarks()
  }

  /** A phone may have thrown the canvas away in the background. */
  repaint(): void {
    this.refreshScale()
    this.layer.getCanvas().setSize(this.stage.width(), this.stage.height())
    this.layer.batchDraw()
    this.marks.wake()
  }

  private layOut(): void {
    const { turned = false, editing = false } = this.view
    const { border1, border2, vertical1, vertical2 } = this.art.pictures
    this.topStrip.image(turned ? vertical1 : border1)
    this.bottomStrip.image(turned ? vertical2 : border2)
    this.table.y(editing ? scene.editDrop : 0)
    this.tray.show(editing, turned)
    this.refreshScale()
    this.placePieces()
  }

  private seat(position: string, isLaidOut: boolean): void {
    const board = parseFenBoard(position)
    const slides = isLaidOut && countChanges(this.board, board) <= mostSliding
    this.board = board
    seatPieces(this.sprites, board)
    if (!slides) this.placePieces()
    const shown = this.sprites.filter(({ goal }) => goal)
    // What comes back lies there at once; what was taken lies under its captor until that has arrived.
    for (const sprite of this.sprites) if (!sprite.goal) this.putHome(sprite)
    const taken = shown.filter((sprite) => !this.homeOf(sprite))
    this.slides.await(shown.filter((sprite) => this.slideHome(sprite)), () => {
      for (const sprite of taken) if (!this.homeOf(sprite)) this.putHome(sprite)
      if (!this.slides.areRunning) this.placeMarks()
      this.onLanded(position)
    })
  }

  /** Where the piece belongs: on its square, in the editor's tray, or nowhere. */
  private homeOf({ square, letter }: Sprite): Spot | null {
    const { turned = false, editing } = this.view
    const spot = square ? this.cornerOf(square) : editing ? traySpot(letter, turned) : null
    return spot && onPixels(spot, this.pixels)
  }

  private putHome(sprite: Sprite): void {
    const home = this.homeOf(sprite)
    this.slides.stop(sprite)
    sprite.goal = home
    sprite.node.visible(home !== null)
    if (home) sprite.node.position(home)
    if (sprite.node.getParent() !== this.resting) sprite.node.moveTo(this.resting)
  }

  /** False when it is there or on its way already. */
  private slideHome(sprite: Sprite): boolean {
    const home = this.homeOf(sprite)
    if (!home || (home.x === sprite.goal?.x && home.y === sprite.goal.y)) return false
    sprite.goal = home
    sprite.node.visible(true)
    sprite.node.moveTo(this.flying)
    this.slides.start(sprite, home, () => {
      sprite.node.moveTo(this.resting)
      this.liftPieces()
    })
    return true
  }

  private placePieces(): void {
    for (const sprite of this.sprites) this.putHome(sprite)
    this.liftPieces()
    this.slides.settle()
  }

  /** Fits the scene into its element, whatever size that has now. */
  private refreshScale(): void {
    const { clientWidth: width, clientHeight: height } = this.host
    if (!width || !height) return
    const sceneHeight = this.view.editing ? scene.editHeight : scene.height
    // Its element has the shape of the scene, but for a part of a pixel in its rounded height.
    const scale = width / scene.width
    // Each new size makes new canvases.
    if (width !== this.stage.width() || height !== this.stage.height()) this.stage.size({ width, height })
    this.layer.scale({ x: scale, y: scale })
    const density = this.layer.getCanvas().getPixelRatio()
    this.layer.position(onPixels({ x: (width - scene.width * scale) / 2, y: (height - sceneHeight * scale) / 2 }, density))
    this.sharpen(scale * density)
  }

  private sharpen(pixels: number): void {
    const sharp = sharpArt(this.art, pixels)
    if (sharp.ground === this.ground.image()) return
    this.pixels = pixels
    putSharp(this.ground, sharp.ground, pixels)
    for (const { node, letter } of this.sprites) putSharp(node, sharp.piece(letter), pixels)
    this.placePieces()
  }

  private addGroup(parent: Layer | Group): Group {
    const group = new this.engine.Group()
    parent.add(group)
    return group
  }

  private addDrawing(draw: (canvas: CanvasRenderingContext2D) => void): void {
    this.table.add(new this.engine.Shape({ sceneFunc: (context) => draw(context._context) }))
  }

  /** And back: turning is its own inverse. */
  private seen(square: BoardPoint): BoardPoint {
    return this.view.turned ? turnPoint(square) : square
  }

  private cornerOf(square: BoardPoint): Spot {
    return cellCorner(this.seen(square))
  }

  private liftPieces(): void {
    const { picked } = this.view
    const isPicked = ({ square }: Sprite) => typeof picked === 'object' && picked !== null && isSameSquare(square, picked)
    for (const sprite of this.sprites) lift(sprite.node, sprite.node.getParent() === this.flying || isPicked(sprite))
    // Of a kind in the tray one is seen: the shadows of all would be black.
    for (const lying of this.trayPiles()) for (const [depth, { node }] of lying.entries()) node.visible(depth === 0)
  }

  /** The pieces beside the board that lie still, by their kinds. */
  private trayPiles(): Sprite[][] {
    if (!this.view.editing) return []
    return trayLetters.map((letter) => this.sprites.filter((sprite) => sprite.letter === letter && !sprite.square && !this.slides.moves(sprite)))
  }

  private placeMarks(): void {
    const { picked, lastMove, turned = false, editing, halo } = this.view
    const stands = !this.slides.areRunning
    const move = editing ? null : lastMove
    this.marks.show({
      lastFrom: move ? this.cornerOf(move.from) : null,
      lastTo: move && stands ? this.cornerOf(move.to) : null,
      picked: typeof picked === 'string' ? traySpot(picked, turned) : picked ? this.cornerOf(picked) : null,
      halo: halo && stands && !editing ? this.cornerOf(halo) : null,
    })
    this.liftPieces()
    this.layer.batchDraw()
  }

  private drawTargets(canvas: CanvasRenderingContext2D): void {
    const { targets = [], editing } = this.view
    if (editing) return
    for (const target of targets) drawTarget(canvas, cellCentre(this.seen(target)), Boolean(this.board[target.y]?.[target.x]))
  }

  private drawHighlights(canvas: CanvasRenderingContext2D): void {
    const { highlights = [], editing } = this.view
    if (editing) return
    canvas.strokeStyle = 'rgb(255 255 255 / .85)'
    canvas.lineWidth = 1.6
    for (const square of highlights) {
      const { x, y } = cellCentre(this.seen(square))
      canvas.beginPath()
      canvas.arc(x, y, 24, 0, 2 * Math.PI)
      canvas.stroke()
    }
  }

  /** What speaks of a position appears when its pieces stand. */
  private get isReviewed(): boolean {
    return !this.view.editing && !this.slides.areRunning
  }

  private seenArrows(): SeenArrow[] {
    const { arrows = [] } = this.view
    if (!this.isReviewed) return []
    return arrows.map((arrow) => ({
      ...arrow, from: this.seen(arrow.from), to: this.seen(arrow.to), takes: Boolean(this.board[arrow.to.y]?.[arrow.to.x]),
    }))
  }

  private drawReview(canvas: CanvasRenderingContext2D): void {
    const { badge } = this.view
    drawArrowLabels(canvas, this.seenArrows(), Math.max(1, readableWidth / this.host.clientWidth))
    if (badge && this.isReviewed) drawBadge(canvas, { ...badge, at: this.seen(badge.at) })
  }

  private drawTrayCounts(canvas: CanvasRenderingContext2D): void {
    for (const lying of this.trayPiles()) if (lying.length) drawTrayCount(canvas, lying[0].letter, lying.length, this.view.turned === true)
  }

  private spotOf(event: PointerEvent): Spot {
    const box = this.host.getBoundingClientRect()
    const scale = this.layer.scaleX()
    return { x: (event.clientX - box.left - this.layer.x()) / scale, y: (event.clientY - box.top - this.layer.y()) / scale - this.table.y() }
  }

  private pressed(event: PointerEvent): void {
    if (!event.isPrimary || event.button !== 0) return
    const at = this.spotOf(event)
    const place = tapAt(at, this.view)
    if (place === null) return
    if (!this.view.editing) return this.onTap(place)
    this.press = { at, place, carries: false }
    this.host.setPointerCapture(event.pointerId)
  }

  /** A finger that goes away from a piece carries that one, whichever was picked before. */
  private moved(event: PointerEvent): void {
    const { press } = this
    if (!press || press.carries || !event.isPrimary) return
    const { at, place } = press
    const { x, y } = this.spotOf(event)
    const lies = typeof place === 'string' || this.board[place.y][place.x]
    if (!lies || Math.hypot(x - at.x, y - at.y) < scene.cell / 2) return
    press.carries = true
    const { picked } = this.view
    if (isSamePlace(picked, place)) return
    if (picked) this.onTap(picked)
    this.onTap(place)
  }

  private released(event: PointerEvent): void {
    if (!event.isPrimary) return
    const { press } = this
    this.press = null
    if (!press?.carries) return void (press && this.onTap(press.place))
    const { picked } = this.view
    // It may have been refused.
    if (!picked) return
    const to = tapAt(this.spotOf(event), this.view)
    // All around the board it is among the others of its kind.
    if (to && typeof to === 'object') this.onTap(to)
    else this.onTap(typeof picked === 'string' ? picked : this.board[picked.y][picked.x])
  }
}

function isSamePlace(one: BoardView['picked'], other: BoardPoint | string): boolean {
  return typeof one === 'object' && typeof other === 'object' ? isSameSquare(one, other) : one === other
}
