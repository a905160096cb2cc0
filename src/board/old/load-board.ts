/*
 * Loads the drawing engine and the pictures together, then joins them in a renderer that obeys the
 * channel's commands. loadBoard finds the host element and answers with a function that makes the
 * board; its draw looks up each command in one table. prepareBoard runs the same loading ahead of
 * time, for a given width instead of an element.
 */
import { loadVendorScript } from '@/utils/vendor-script'
import { loadBoardArt, type BoardArt } from '../art'
import { BoardSceneRenderer } from './board-scene-renderer'
import type { BoardCommands, BoardCommandType, BoardStateEntry, BoardTap } from './command'
import { scene } from './geometry'
import { sharpArt } from './sharp-art'
import type { BoardEngine } from './sprites'

/** A board in its element, as its host knows it. */
export interface DrawnBoard {
  draw(command: BoardStateEntry): void
  destroy(): void
}

type Draw = { [Type in BoardCommandType]?: (board: BoardSceneRenderer, payload: BoardCommands[Type]) => void }

/**
 * destroy has no entry, so drawing it does nothing; the renderer ends through DrawnBoard.destroy.
 */
const drawing: Draw = {
  // The payload's size isn't used: the renderer already has its host element.
  init: (board) => board.refreshScale(),
  setBoard: (board, { fen, force }) => board.setBoard(fen, { force }),
  // Everything but the move's text is handed on as options.
  applyMove: (board, { moveText, ...options }) => board.applyMove(moveText, options),
  setInteractionOverlay: (board, { selection, hintPoints, lastMove }) => board.setInteractionOverlay(selection, hintPoints, lastMove),
  setBoardViewFlip: (board, { flip }) => board.setBoardViewFlip(flip),
  setHighlights: (board, { points }) => board.setHighlights(points),
  setReviewOverlay: (board, { overlay }) => board.setReviewOverlay(overlay),
  setTipsHalo: (board, { point }) => board.setTipsHalo(point),
  setEditorCell: (board, { point, pieceChar }) => board.setEditorCell(point, pieceChar),
  setEditMode: (board, { on }) => board.setEditMode(on),
  setEditSelection: (board, { sel }) => board.setEditSelection(sel),
  editAnimateTrayPlacement: (board, { spareChar, targetGrid }) => board.editAnimateTrayPlacement(spareChar, targetGrid),
  editAnimateBoardToTray: (board, { fromProto, ch }) => board.editAnimateBoardToTray(fromProto, ch),
  refreshScale: (board) => board.refreshScale(),
  repaint: (board) => board.repaintAfterResume(),
}

function draw<Type extends BoardCommandType>(board: BoardSceneRenderer, type: Type, payload: BoardCommands[Type]): void {
  drawing[type]?.(board, payload)
}

/** The drawing engine and the pictures for a board of this width. */
function loadBoardParts(width: number): Promise<[BoardEngine, BoardArt]> {
  // Compares device pixels with the scene's width. If the scene were 700 wide, an element of 375
  // at pixel ratio 2 would cover 750 and take density 2; at ratio 1 it would take density 1.
  const density = width * window.devicePixelRatio > scene.width ? 2 : 1
  return Promise.all([loadVendorScript<BoardEngine>('board-engine.js'), loadBoardArt(density)])
}

/** Long before the first board opens: everything that a board of this width needs to appear at once. */
export async function prepareBoard(width: number): Promise<void> {
  const [, art] = await loadBoardParts(width)
  // The factor is device pixels per unit of the scene: width 375, a scene of 750 and pixel ratio 3
  // would give 1.5.
  sharpArt(art, (width / scene.width) * window.devicePixelRatio)
}

/** The answer makes the board in the page's element of this id. */
export async function loadBoard(page: HTMLElement, hostId: string): Promise<(onTap: (tap: BoardTap) => void) => DrawnBoard> {
  // The attribute form also finds ids that a # selector can't take unescaped, such as one that
  // begins with a digit. The search stays within this page.
  const host = page.querySelector<HTMLDivElement>(`[id="${hostId}"]`)
  if (!host) throw new Error(`no element ${hostId}`)
  const [engine, art] = await loadBoardParts(host.clientWidth)
  // Making the renderer is a separate step, so a caller whose start was cancelled during loading
  // can leave it out.
  return (onTap) => {
    const renderer = new BoardSceneRenderer(engine, { host, art, onTap })
    return { draw: ({ type, payload }) => draw(renderer, type, payload), destroy: () => renderer.destroy() }
  }
}
