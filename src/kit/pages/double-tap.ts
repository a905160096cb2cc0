const doubleTapMs = 300
const reach = 20

declare module 'vue' {
  interface HTMLAttributes {
    /** On a button, or around some, that are made for many quick taps. */
    'data-repeats'?: boolean
  }
}

/** What a finger was on. */
interface Place {
  /** The page, or what is open over it. */
  layer: Element | null
  button: Element | null
  repeats: Element | null
}

const nowhere: Place = { layer: null, button: null, repeats: null }

function placeOf(target: EventTarget | null): Place {
  if (!(target instanceof Element)) return nowhere
  return { layer: target.closest('.kit-popup, .kit-page'), button: target.closest('button, a'), repeats: target.closest('[data-repeats]') }
}

/** A double tap presses a button once, and nothing that its first half has opened or uncovered. */
function hearsSecond(first: Place, { layer, button, repeats }: Place): boolean {
  if (button) return repeats !== null && repeats === first.repeats
  return !first.button && layer === first.layer
}

let isSpent = false

/** The finger has rested until something happened: when it lifts, it does nothing more. */
export function spendTouch(): void {
  isSpent = true
}

export function dropStrayTaps(): void {
  let last = { at: -doubleTapMs, x: 0, y: 0, place: nowhere }
  /** When fingers came down that may click yet: a busy phone hears the second one before the click of the first. */
  let touches: number[] = []
  const isSecond = ({ timeStamp, clientX, clientY }: MouseEvent) =>
    timeStamp - last.at < doubleTapMs && Math.hypot(clientX - last.x, clientY - last.y) < reach

  window.addEventListener('pointerdown', (event) => {
    touches.push(event.timeStamp)
    isSpent = false
    // Boards hear this one. A button that is pressed again keeps the focus where it was.
    const { layer, button } = placeOf(event.target)
    if (isSecond(event) && (layer !== last.place.layer || button !== last.place.button)) event.stopPropagation()
  }, true)
  window.addEventListener('click', (event) => {
    // Keys click without a finger, and so does a label that passes its tap on.
    const later = touches.filter((at) => at > event.timeStamp)
    const isTouched = later.length < touches.length
    touches = later
    if (!isTouched) return
    const place = placeOf(event.target)
    const isStray = isSpent || (isSecond(event) && !hearsSecond(last.place, place))
    if (isStray) {
      event.stopPropagation()
      event.preventDefault()
    }
    last = { at: event.timeStamp, x: event.clientX, y: event.clientY, place: isStray ? last.place : place }
  }, true)
}
