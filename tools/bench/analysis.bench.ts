import type { Page } from 'playwright-core'
import { legalMoves } from '@/rules/legality'
import { parseMoveCoords } from '@/rules/move-text'
import { positionAfter, startPosition } from '@/rules/position'
import { measureByTurns, type Phone, type Print } from './by-turns'
import { top } from './game.bench'

const names = {
  opened: 'from the tap to the first rows of the engine, ms',
  moved: 'from a move to the first rows of a position that nobody knows, ms',
}

let lines = 0

/** Moves that hardly anybody plays, other ones each time. */
function rareLine(): string[] {
  lines += 1
  let position = startPosition
  return [7, 11, 13, 17].map((step) => {
    const moves = legalMoves(position)
    const move = moves[(lines * step) % moves.length]!
    position = positionAfter(position, move)
    return move
  })
}

export const comparesBuilds = true

/** What the engine thinks of a position on the board of analyses. */
export async function bench(print: Print, older?: string): Promise<void> {
  print('with the processor slowed four times')
  await measureByTurns({ names, older, uid: 1004, sample: analyse, print })
}

async function analyse({ page, url, slow }: Phone): Promise<Record<keyof typeof names, number>> {
  await page.goto(url)
  const entry = page.locator(top).getByRole('button', { name: 'AI分析' })
  await entry.waitFor()
  await page.waitForTimeout(4000)
  await slow()
  const opened = await entry.evaluate(rowsAfter, [null, top] as const)
  await page.waitForTimeout(1500)
  let moved = 0
  for (const move of rareLine()) {
    moved = await playMove(page, move)
    await page.waitForTimeout(1500)
  }
  return { opened, moved }
}

function playMove(page: Page, move: string): Promise<number> {
  const { from, to } = parseMoveCoords(move)!
  return page.locator(`${top} .game-board`).evaluate(rowsAfter, [[from, to], top] as const)
}

/** Milliseconds from the last tap until the frame with rows of the engine; `squares` are those of a move on the board. */
async function rowsAfter(
  target: HTMLElement | SVGElement, [squares, shown]: readonly [readonly { x: number; y: number }[] | null, string],
): Promise<number> {
  const rows = () => document.querySelector(`${shown} .table li`)
  const drawn = () => new Promise<void>((resolve) => void requestAnimationFrame(() => setTimeout(resolve)))
  const { left, top: above, width } = target.getBoundingClientRect()
  let start = performance.now()
  if (target instanceof HTMLButtonElement) {
    // A finger comes down first: the app leaves its work ahead then.
    target.dispatchEvent(new PointerEvent('pointerdown', { isPrimary: true }))
    target.click()
  }
  for (const { x, y } of squares ?? []) {
    await new Promise((resolve) => void setTimeout(resolve, 300))
    start = performance.now()
    const at = { clientX: left + ((48 + 78 * x) * width) / 720, clientY: above + ((59 + 78 * y) * width) / 720 }
    target.dispatchEvent(new PointerEvent('pointerdown', { isPrimary: true, ...at }))
  }
  // Those of the position before go at once.
  if (squares) while (rows()) await drawn()
  while (!rows()) await drawn()
  return performance.now() - start
}
