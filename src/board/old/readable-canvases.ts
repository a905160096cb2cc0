let patched = false

/**
 * Boards are redrawn a little at a time and stand still in between: kept in main memory their canvases appear
 * faster and survive a lost graphics context. Holds for the whole document.
 */
export function keepCanvasesInMemory(): void {
  if (patched || typeof HTMLCanvasElement === 'undefined') return
  patched = true
  const canvas = HTMLCanvasElement.prototype
  const original = canvas.getContext
  Object.defineProperty(canvas, 'getContext', {
    configurable: true,
    writable: true,
    value(this: HTMLCanvasElement, kind: string, options?: object) {
      const values = kind === '2d' ? [kind, { ...options, willReadFrequently: true }] : [kind, options]
      return Reflect.apply(original, this, values)
    },
  })
}
