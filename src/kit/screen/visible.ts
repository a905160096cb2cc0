/** Reports at once, and whenever the element comes into its root or leaves it, which `margin` px widen on every side. */
export function watchVisible(target: Element, { root, margin = 0 }: { root?: Element | null; margin?: number }, report: (visible: boolean) => void): () => void {
  const observer = new IntersectionObserver((entries) => report(entries.at(-1)?.isIntersecting ?? false), { root: root ?? null, rootMargin: `${margin}px` })
  observer.observe(target)
  return () => observer.disconnect()
}

/** The nearest element around that scrolls. */
export function scrollerOf(element: Element): Element | null {
  const around = element.parentElement
  return !around || /auto|scroll/.test(getComputedStyle(around).overflowY) ? around : scrollerOf(around)
}
