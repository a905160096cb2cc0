import { loadVendorScript } from '../vendor-script'
import { loadBoardArt } from './art'
import { BoardSceneRenderer } from './board-scene-renderer'
import type { BoardCommands, BoardCommandType, BoardStateEntry, BoardTap } from './command'
import type { BoardEngine } from './sprites'

/** A board in its element, as its host knows it. */
export interface DrawnBoard {
  draw(command: BoardStateEntry): void
  destroy(): void
}

type Draw = { [Type in BoardCommandType]?: (scene: BoardSceneRenderer, payload: BoardCommands[Type]) => void }

const drawing: Draw = {
  init: (scene) => scene.refreshScale(),
  setBoard: (scene, { fen, force }) => scene.setBoard(fen, { force }),
  applyMove: (scene, { moveText, ...options }) => scene.applyMove(moveText, options),
  setInteractionOverlay: (scene, { selection, hintPoints, lastMove }) => scene.setInteractionOverlay(selection, hintPoints, lastMove),
  setBoardViewFlip: (scene, { flip }) => scene.setBoardViewFlip(flip),
  setHighlights: (scene, { points }) => scene.setHighlights(points),
  setReviewOverlay: (scene, { overlay }) => scene.setReviewOverlay(overlay),
  setTipsHalo: (scene, { point }) => scene.setTipsHalo(point),
  setEditorCell: (scene, { point, pieceChar }) => scene.setEditorCell(point, pieceChar),
  setEditMode: (scene, { on }) => scene.setEditMode(on),
  setEditSelection: (scene, { sel }) => scene.setEditSelection(sel),
  editAnimateTrayPlacement: (scene, { spareChar, targetGrid }) => scene.editAnimateTrayPlacement(spareChar, targetGrid),
  editAnimateBoardToTray: (scene, { fromProto, ch }) => scene.editAnimateBoardToTray(fromProto, ch),
  refreshScale: (scene) => scene.refreshScale(),
  repaint: (scene) => scene.repaintAfterResume(),
}

function draw<Type extends BoardCommandType>(scene: BoardSceneRenderer, type: Type, payload: BoardCommands[Type]): void {
  drawing[type]?.(scene, payload)
}

/** Fetches the drawing engine and the pictures; the answer makes the board in the page's element of this id. */
export async function loadBoard(page: HTMLElement, hostId: string): Promise<(onTap: (tap: BoardTap) => void) => DrawnBoard> {
  const host = page.querySelector<HTMLDivElement>(`[id="${hostId}"]`)
  if (!host) throw new Error(`no element ${hostId}`)
  const density = host.clientWidth * window.devicePixelRatio > 720 ? 2 : 1
  const [engine, art] = await Promise.all([loadVendorScript<BoardEngine>('board-engine.js'), loadBoardArt(density)])
  return (onTap) => {
    const scene = new BoardSceneRenderer(engine, { host, art, onTap })
    return { draw: ({ type, payload }) => draw(scene, type, payload), destroy: () => scene.destroy() }
  }
}
