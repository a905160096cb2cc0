/*
 * Shows one board with Konva, as stacked groups in a scene scaled to fit its element. Operations
 * on pieces change the position, kept as rows of letters, and a fixed set of sprites is then
 * seated on it; a sprite without a square belongs to the tray while editing and is hidden
 * otherwise. Slides only delay where a sprite ends up, and landing seats the sprites again. The
 * position counts squares from one fixed side, whereas selection, hints, last move and highlights
 * are points of the view, and `toView` converts either way. Presses are only reported as taps;
 * they change nothing here.
 */
import type { Group } from 'konva/lib/Group'
import type { Layer } from 'konva/lib/Layer'
import type { Stage } from 'konva/lib/Stage'
import type { Tween } from 'konva/lib/Tween'
import type { Image } from 'konva/lib/shapes/Image'
import { emptyBoard } from '@/rules/board'
import { parseIccsMove } from '@/rules/move-text'
import { isOnBoard, turnPoint, type BoardPoint } from '@/rules/point'
import type { BoardArt } from '../art'
import type { BoardTap, LastMoveMark, ReviewOverlay, TraySelection } from './command'
import { drawTrayCount, EditTray } from './edit-tray'
import { cellCentre, cellCorner, scene, tapAt, trayLetters, traySpot, type Spot } from './geometry'
import { drawHint } from './hint-drawing'
import { isSameSquare, pieceSet, seatPieces } from './pieces'
import { rowsFromPositionText } from './position-rows'
import { drawReview } from './review-drawing'
import { sharpArt } from './sharp-art'
import { Slides } from './slides'
import { haloSprite, lift, liftedScale, markScale, markSprite, onPixels, pieceSprite, putSharp, type BoardEngine, type Sprite } from './sprites'
import { noteDrawnBoard } from './visible-sprites'

interface BoardSceneOptions {
  host: HTMLDivElement
  art: BoardArt
  onTap(tap: BoardTap): void
}

interface MoveOptions {
  animate: boolean
  /**
   * Used only with `animate`: 0 stands for 200, and anything above 800 is cut to 800.
   */
  durationMs: number
  /**
   * Decides only whether the captured piece is seen sliding; in the editor a piece without a
   * square is put at its tray spot on landing anyway.
   */
  captureToTray: boolean
}

const editSlideMs = 200
/**
 * Centres a mark with a side of 78 units before scaling, measured from the cell's corner. A cell
 * of 80 and a scale of 0.5, for instance, would give (80 - 39) / 2 = 20.5.
 */
const ringOffset = (scene.cell - 78 * markScale) / 2
/** Round a lifted piece. */
const pickedRingScale = markScale * liftedScale
const pickedRingOffset = (scene.cell - 78 * pickedRingScale) / 2

/**
 * Draws one board. The position decides: every operation changes it first, and then each piece goes where it
 * says, at once or by a slide that can end at any moment.
 */
export class BoardSceneRenderer {
  private readonly engine: BoardEngine
  private readonly host: HTMLDivElement
  private readonly art: BoardArt
  private readonly onTap: (tap: BoardTap) => void

  private readonly stage: Stage
  private readonly layer: Layer
  /** All that belongs to the board; the position editor draws it lower. */
  private readonly table: Group
  private readonly ground: Image
  private readonly topStrip: Image
  private readonly bottomStrip: Image
  private readonly originBox: Image
  private readonly ring: Image
  private readonly glow: Image
  private readonly halo: Image
  private readonly tray: EditTray
  private readonly resting: Group
  private readonly flying: Group
  /**
   * One for each entry of `pieceSet`, made once and reused for every position. `pieceOn` may
   * therefore find none for a letter that stands in the position, and its callers must cope with
   * that.
   */
  private readonly sprites: readonly Sprite[]
  private readonly slides: Slides
  private readonly pulse: Tween
  private readonly resizes = new ResizeObserver(() => this.refreshScale())

  /** Device pixels to one unit of the scene. */
  private pixels = 1
  /**
   * Indexed `[y][x]` in board squares, with an empty string where no piece stands; turning the
   * view leaves it as it is.
   */
  private board = emptyBoard()
  private flipped = false
  private editMode = false
  /**
   * A point of the view, so it has to go through `toView` before it is compared with a sprite's
   * square.
   */
  private selection: BoardPoint | null = null
  private traySelection: TraySelection | null = null
  private hintPoints: BoardPoint[] = []
  private lastMove: LastMoveMark | null = null
  private highlights: BoardPoint[] = []
  private reviewOverlay: ReviewOverlay | null = null
  /** Only the newest move shows marks when it lands. */
  private moveNumber = 0

  constructor(engine: BoardEngine, { host, art, onTap }: BoardSceneOptions) {
    this.engine = engine
    this.host = host
    this.art = art
    this.onTap = onTap
    this.stage = new engine.Stage({ container: host, width: host.clientWidth, height: host.clientHeight, listening: false })
    this.layer = new engine.Layer({ listening: false })
    this.stage.add(this.layer)
    this.table = this.addGroup(this.layer)

    const { pictures } = art
    // Stays without a picture until `sharpen` supplies one: at the end of the constructor, or at
    // the first resize that gives the element a size.
    this.ground = new engine.Image({ image: undefined })
    this.topStrip = new engine.Image({ image: pictures.border1, x: 39, y: 8, width: 642, height: 19 })
    this.bottomStrip = new engine.Image({ image: pictures.border2, x: 39, y: scene.height - 36, width: 642, height: 19 })
    this.originBox = markSprite(engine, art, 'box', 1)
    this.ring = markSprite(engine, art, 'light', pickedRingScale)
    this.glow = markSprite(engine, art, 'light', markScale)
    // The order of adding is the stacking order. Marks lie under the pieces, sliding pieces pass
    // over resting ones and the tray's counts, and hints, highlights, halo and review drawing come
    // on top.
    this.table.add(this.ground, this.topStrip, this.bottomStrip, this.originBox, this.ring, this.glow)

    this.tray = new EditTray(engine, art, this.addGroup(this.table))
    this.resting = this.addGroup(this.table)
    this.addDrawing((canvas) => this.drawTrayCounts(canvas))
    this.flying = this.addGroup(this.table)
    this.addDrawing((canvas) => this.drawHints(canvas))
    this.addDrawing((canvas) => this.drawHighlights(canvas))
    this.halo = haloSprite(engine, art)
    this.table.add(this.halo)
    this.addDrawing((canvas) => this.reviewOverlay && drawReview(canvas, this.reviewOverlay))

    this.sprites = pieceSet.map((letter) => pieceSprite(engine, letter))
    this.resting.add(...this.sprites.map(({ node }) => node))
    this.slides = new Slides(engine)
    this.pulse = this.haloPulse()

    // Presses reach the element itself; the engine's own listeners would only slow down scrolling.
    this.stage.content.style.pointerEvents = 'none'
    host.style.touchAction = 'pan-y'
    host.addEventListener('pointerdown', this.pressed)
    this.refreshScale()
    this.resizes.observe(host)
    if (__TEST_HOOKS__) noteDrawnBoard(host, this.layer, this.ground)
  }

  destroy(): void {
    this.resizes.disconnect()
    this.host.removeEventListener('pointerdown', this.pressed)
    this.host.style.touchAction = ''
    // Slides must end while their nodes still exist, because a landing moves sprites and redraws
    // the layer.
    this.slides.finish()
    this.pulse.destroy()
    this.stage.destroy()
  }

  setBoard(positionText: string, { force }: { force: boolean }): void {
    const board = rowsFromPositionText(positionText)
    const isChanged = board.some((row, y) => row.some((letter, x) => letter !== this.board[y][x]))
    if (!isChanged && !force) return
    // Counted up before the slides end, so that the landing of an earlier move finds another
    // number and doesn't bring its marks back. A forced repeat of the same position gets here too:
    // it clears marks but leaves the pieces alone.
    this.moveNumber++
    if (isChanged) {
      this.slides.finish()
      this.board = board
      this.placePieces()
    }
    if (this.editMode) return
    this.selection = null
    this.lastMove = null
    this.placeMarks()
  }

  /** The view turns by 180 degrees; the page sends its marks again. */
  setBoardViewFlip(flip: boolean): void {
    if (flip === this.flipped) return
    // Has to come before `flipped` changes: a running slide heads for a spot worked out for the
    // old view, and its landing converts squares with the current value.
    this.slides.finish()
    this.flipped = flip
    const { border1, border2, vertical1, vertical2 } = this.art.pictures
    this.topStrip.image(flip ? vertical1 : border1)
    this.bottomStrip.image(flip ? vertical2 : border2)
    this.reviewOverlay = null
    this.highlights = []
    this.tray.show(this.editMode, flip)
    this.placePieces()
    this.placeMarks()
  }

  applyMove(moveText: string, { animate, durationMs, captureToTray }: MoveOptions): void {
    const move = parseIccsMove(moveText)
    if (!move || isSameSquare(move.from, move.to)) return
    const { from, to } = move
    const letter = this.board[from.y][from.x]
    if (!letter) return
    // The editor ends every slide. In play only the two squares of this move are passed on, so a
    // slide elsewhere may go on, and `placePieces` passes over its sprite.
    if (this.editMode) this.slides.finish()
    else this.slides.finishAt(from, to)
    this.placePieces()

    // Both sprites are looked up while the squares still match the old position; after the lines
    // below, `to` would already yield the mover.
    const mover = this.pieceOn(from)
    const captured = this.pieceOn(to)
    this.board[to.y][to.x] = letter
    this.board[from.y][from.x] = ''
    if (captured) captured.square = null
    if (mover) mover.square = to
    this.selection = null
    this.hintPoints = []
    this.lastMove = null

    const number = ++this.moveNumber
    const landed = () => {
      this.placePieces()
      // If move 6 has begun when move 5 lands, 5 differs from 6: the pieces are seated, but the
      // marks are left to move 6.
      if (number !== this.moveNumber) return
      this.lastMove = { from: this.toView(from), to: this.toView(to) }
      this.placeMarks()
    }
    const ms = animate ? Math.min(800, durationMs || 200) : 0
    // Without a sprite or a duration the move is complete at once, marks included.
    if (!mover || ms <= 0) return landed()
    const tray = this.editMode && captureToTray && captured ? traySpot(captured.letter, this.flipped) : null
    const toTray = captured && tray ? [{ sprite: captured, to: tray }] : []
    // The captured piece joins the flying group first, so the mover is drawn above it.
    for (const { sprite } of toTray) sprite.node.moveTo(this.flying)
    mover.node.moveTo(this.flying)
    this.placeMarks()
    // `to` of each slide is a spot in the scene, already turned with the view, while `target` is a
    // square of the position.
    this.slides.start([{ sprite: mover, to: cellCorner(this.toView(to)) }, ...toTray], { ms, target: to, under: captured, landed })
  }

  setInteractionOverlay(selection: BoardPoint | null, hintPoints: BoardPoint[], lastMove: LastMoveMark | null): void {
    this.selection = selection
    this.hintPoints = hintPoints.filter(({ x, y }) => isOnBoard(x, y))
    // Its `to` may be null while the piece is still sliding: the origin box then shows without the
    // glow.
    this.lastMove = lastMove
    this.placeMarks()
  }

  setHighlights(points: BoardPoint[]): void {
    // The shape made in the constructor reads this field at each draw, so asking for a redraw is
    // enough.
    this.highlights = points
    this.layer.batchDraw()
  }

  setReviewOverlay(overlay: ReviewOverlay | null): void {
    this.reviewOverlay = overlay
    this.layer.batchDraw()
  }

  setTipsHalo(point: BoardPoint | null): void {
    // Rewinds and stops the pulse first, so that the halo starts at its normal size on a new point
    // and doesn't keep running when hidden.
    this.pulse.reset()
    this.halo.visible(Boolean(point))
    if (!point) return
    this.halo.position(cellCentre(point))
    this.pulse.play()
  }

  setEditMode(on: boolean): void {
    if (on === this.editMode) return
    this.slides.finish()
    this.editMode = on
    this.table.y(on ? scene.editDrop : 0)
    this.selection = null
    this.traySelection = null
    this.hintPoints = []
    this.lastMove = null
    this.reviewOverlay = null
    this.highlights = []
    this.tray.show(on, this.flipped)
    this.placePieces()
    this.placeMarks()
    // The editor's scene has a different height, so scale and offset must be worked out again.
    this.refreshScale()
  }

  setEditSelection(selection: TraySelection | null): void {
    this.traySelection = selection
    this.placeMarks()
  }

  setEditorCell({ x, y }: BoardPoint, pieceChar: string): void {
    if (!isOnBoard(x, y)) return
    this.slides.finish()
    this.board[y][x] = pieceChar
    this.placePieces()
  }

  editAnimateTrayPlacement(spareChar: string, target: BoardPoint): void {
    // Changes the position first, which seats a sprite on the target. That sprite is then put back
    // at the tray and slides to where it already belongs, so ending the slide early loses nothing.
    this.setEditorCell(target, spareChar)
    if (!this.editMode) return
    this.selection = null
    this.traySelection = null
    this.placeMarks()
    const start = traySpot(spareChar, this.flipped)
    const sprite = this.pieceOn(target)
    if (!start || !sprite) return
    sprite.node.position(start)
    this.slideEdited(sprite, cellCorner(this.toView(target)), target)
  }

  editAnimateBoardToTray(square: BoardPoint, pieceChar: string): void {
    this.slides.finish()
    const sprite = this.pieceOn(square)
    const end = traySpot(pieceChar, this.flipped)
    // When there is nothing fitting to slide, such as a different piece on the square, the square
    // is simply emptied.
    if (!this.editMode || !end || sprite?.letter !== pieceChar) return this.setEditorCell(square, '')
    this.placePieces()
    this.board[square.y][square.x] = ''
    sprite.square = null
    this.selection = null
    this.placeMarks()
    this.slideEdited(sprite, end, null)
  }

  /** Fits the scene into its element, whatever size that has now. */
  refreshScale(): void {
    const { clientWidth: width, clientHeight: height } = this.host
    // An element that isn't laid out measures 0; the last scale stays until it has a size again.
    if (!width || !height) return
    const sceneHeight = this.editMode ? scene.editHeight : scene.height
    const scale = Math.min(width / scene.width, height / sceneHeight)
    this.stage.size({ width, height })
    this.layer.scale({ x: scale, y: scale })
    const density = this.layer.getCanvas().getPixelRatio()
    this.layer.position(onPixels({ x: (width - scene.width * scale) / 2, y: (height - sceneHeight * scale) / 2 }, density))
    // Scene units to device pixels: a scale of 0.5 on a screen of density 3 gives 1.5.
    this.sharpen(scale * density)
  }

  private sharpen(pixels: number): void {
    const { ground, pieces } = sharpArt(this.art, pixels)
    // The same picture object means that the resolution still fits, and the sprites need no new
    // pictures.
    if (ground === this.ground.image()) return
    this.pixels = pixels
    putSharp(this.ground, ground, pixels)
    for (const { node, letter } of this.sprites) {
      const picture = pieces.get(letter)
      if (picture) putSharp(node, picture, pixels)
    }
    this.placePieces()
  }

  /** A phone may have thrown the canvas away in the background, and a covered halo rests. */
  repaintAfterResume(): void {
    this.refreshScale()
    // Setting a canvas's size gives it a fresh, blank bitmap even if the size is the same, hence
    // the redraw that follows.
    this.layer.getCanvas().setSize(this.stage.width(), this.stage.height())
    this.layer.batchDraw()
    if (this.halo.visible()) this.pulse.play()
  }

  private addGroup(parent: Layer | Group): Group {
    const group = new this.engine.Group()
    parent.add(group)
    return group
  }

  private addDrawing(draw: (canvas: CanvasRenderingContext2D) => void): void {
    // `_context` is the browser's own 2D context. Konva has already applied the transforms of
    // layer and table, so the drawings work in scene units.
    this.table.add(new this.engine.Shape({ sceneFunc: (context) => draw(context._context) }))
  }

  /** Up and down without end, but not behind a page that covers it. */
  private haloPulse(): Tween {
    const pulse: Tween = new this.engine.Tween({
      node: this.halo,
      scaleX: 1.2,
      scaleY: 1.2,
      duration: 1,
      yoyo: true,
      onUpdate: () => {
        // Visibility is inherited, so hiding an ancestor shows up here as well. The pulse then
        // rests until `repaintAfterResume` or a new halo plays it.
        if (getComputedStyle(this.host).visibility === 'hidden') pulse.pause()
      },
    })
    return pulse
  }

  /** And back: turning is its own inverse. */
  private toView(square: BoardPoint): BoardPoint {
    return this.flipped ? turnPoint(square) : square
  }

  private pieceOn(square: BoardPoint): Sprite | undefined {
    return this.sprites.find((sprite) => sprite.square && isSameSquare(sprite.square, square))
  }

  /** Every piece that isn't sliding goes where the position says. */
  private placePieces(): void {
    const isSliding = (sprite: Sprite) => this.slides.moves(sprite)
    // A sliding sprite that has lost its square, captured or on its way to the tray, is withheld,
    // so it can't be seated elsewhere in mid-flight.
    seatPieces(this.sprites.filter((sprite) => sprite.square || !isSliding(sprite)), this.board)
    for (const sprite of this.sprites) {
      if (isSliding(sprite)) continue
      const spot = this.restingSpot(sprite)
      sprite.node.visible(Boolean(spot))
      if (spot) sprite.node.position(onPixels(spot, this.pixels))
      if (sprite.node.getParent() !== this.resting) sprite.node.moveTo(this.resting)
    }
    this.liftPieces()
  }

  private liftPieces(): void {
    const picked = this.selection && this.toView(this.selection)
    // Depends on the parent group, so it must run after a sprite has changed groups.
    for (const { node, square } of this.sprites) lift(node, node.getParent() === this.flying || (picked !== null && isSameSquare(square, picked)))
  }

  private restingSpot({ square, letter }: Sprite): Spot | null {
    if (square) return cellCorner(this.toView(square))
    return this.editMode ? traySpot(letter, this.flipped) : null
  }

  private slideEdited(sprite: Sprite, to: Spot, target: BoardPoint | null): void {
    sprite.node.moveTo(this.flying)
    this.liftPieces()
    this.slides.start([{ sprite, to }], { ms: editSlideMs, target, landed: () => this.placePieces() })
  }

  private placeMarks(): void {
    // In the editor a piece picked in the tray takes the ring before a selected point, and the
    // last move isn't marked.
    const picked = this.editMode && this.traySelection ? traySpot(this.traySelection.ch, this.flipped) : null
    const lastMove = this.editMode ? null : this.lastMove
    placeMark(this.ring, picked ?? cornerOf(this.selection), pickedRingOffset)
    placeMark(this.originBox, cornerOf(lastMove?.from), 24)
    placeMark(this.glow, cornerOf(lastMove?.to), ringOffset)
    this.liftPieces()
    this.layer.batchDraw()
  }

  private drawHints(canvas: CanvasRenderingContext2D): void {
    // Hints are points of the view but sprites know board squares, hence the conversion before
    // asking whether the point is occupied.
    for (const point of this.hintPoints) drawHint(canvas, cellCentre(point), this.pieceOn(this.toView(point)) !== undefined)
  }

  private drawHighlights(canvas: CanvasRenderingContext2D): void {
    canvas.strokeStyle = 'rgb(255 255 255 / .85)'
    canvas.lineWidth = 3
    for (const point of this.highlights) {
      const { x, y } = cellCentre(point)
      canvas.beginPath()
      canvas.arc(x, y, 24, 0, 2 * Math.PI)
      canvas.stroke()
    }
  }

  private drawTrayCounts(canvas: CanvasRenderingContext2D): void {
    if (!this.editMode) return
    for (const letter of trayLetters) {
      // A piece on its way to the tray counts only once it has landed.
      const lying = this.sprites.filter((sprite) => sprite.letter === letter && !sprite.square && !this.slides.moves(sprite))
      if (lying.length) drawTrayCount(canvas, letter, lying.length, this.flipped)
    }
  }

  /**
   * An arrow function in a field keeps `this` and is one and the same function for adding and
   * removing the listener.
   */
  private readonly pressed = (event: PointerEvent) => {
    if (!event.isPrimary || event.button !== 0) return
    const box = this.host.getBoundingClientRect()
    const scale = this.layer.scaleX()
    // Undoes the layer's offset, then its scale: a press at 80 with the box at 10, the layer at 20
    // and a scale of 0.5 gives (80 - 10 - 20) / 0.5 = 100. The table's drop is already in scene
    // units, so it comes off after the division.
    const x = (event.clientX - box.left - this.layer.x()) / scale
    const y = (event.clientY - box.top - this.layer.y()) / scale - this.table.y()
    const tap = tapAt({ x, y }, { editMode: this.editMode, flipped: this.flipped })
    if (tap) this.onTap(tap)
  }
}

function cornerOf(point: BoardPoint | null | undefined): Spot | null {
  return point ? cellCorner(point) : null
}

function placeMark(mark: Image, corner: Spot | null, offset: number): void {
  mark.visible(Boolean(corner))
  if (corner) mark.position({ x: corner.x + offset, y: corner.y + offset })
}
