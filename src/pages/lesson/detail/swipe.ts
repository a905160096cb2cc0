/** Less than this is no direction yet. */
const slop = 5
const shortest = 60
/** So much further across than up or down. */
const flatness = 1.5

type Finger = Pick<PointerEvent, 'clientX' | 'clientY' | 'isPrimary'>

/** Listeners for an element in which a finger leafs: `turn` hears 1 for a swipe to the left, -1 for one to the right. */
export function useSwipe(turn: (step: 1 | -1) => void) {
  let from: { x: number; y: number } | null = null
  let sideways: boolean | null = null

  return {
    pointerdown({ clientX, clientY, isPrimary, pointerType }: Finger & Pick<PointerEvent, 'pointerType'>): void {
      from = isPrimary && pointerType !== 'mouse' ? { x: clientX, y: clientY } : null
      sideways = null
    },
    pointermove({ clientX, clientY, isPrimary }: Finger): void {
      if (!from || !isPrimary || sideways !== null) return
      const [across, down] = [Math.abs(clientX - from.x), Math.abs(clientY - from.y)]
      if (Math.max(across, down) >= slop) sideways = across > down
    },
    pointerup({ clientX, clientY, isPrimary }: Finger): void {
      if (!from || !isPrimary || !sideways) return
      const [across, down] = [clientX - from.x, Math.abs(clientY - from.y)]
      from = null
      if (Math.abs(across) >= shortest && Math.abs(across) >= flatness * down) turn(across < 0 ? 1 : -1)
    },
    /** The browser scrolls: the page, or what lies in it side by side. */
    pointercancel(): void {
      from = null
    },
  }
}
