import { isVNode, type ComponentPublicInstance, type VNode } from 'vue'
import { appArea } from './area'
import { viewOf } from './pages/page-view'

interface Box {
  left: number
  top: number
  width: number
  height: number
  bottom: number
}

/**
 * Where the elements of this selector are now, in the app's area. Looks inside the component, its own
 * root elements included, or in the whole page around it: ids repeat in the document.
 */
export function measure(component: ComponentPublicInstance, selector: string, wholePage = false): Box[] {
  const page = wholePage && viewOf(component)?.box
  const roots = page ? [page] : rootElements(component.$.subTree)
  const place = placer(viewOf(component)?.box)
  return roots
    .flatMap((root) => [...(root.matches(selector) ? [root] : []), ...root.querySelectorAll(selector)])
    .map((element) => place(element.getBoundingClientRect()))
}

/** From the window to the app's area, or to a page, which may still slide in. */
function placer(within: Element | null = appArea()): (rectangle: DOMRectReadOnly) => Box {
  const { left: aside, top: above } = within?.getBoundingClientRect() ?? { left: 0, top: 0 }
  return ({ left, top, width, height, bottom }) => ({ left: left - aside, top: top - above, width, height, bottom: bottom - above })
}

interface Sight {
  /** The visible part, 0 to 1. */
  ratio: number
  box: Box
  rootBox: Box
}

/** Reports at once, and whenever the element enters or leaves its root, which `margin` px widen on every side. */
export function watchVisible(
  target: Element, { root, margin = 0 }: { root?: Element; margin?: number }, report: (sight: Sight) => void,
): () => void {
  const observer = new IntersectionObserver(
    (entries) => {
      const last = entries.at(-1)
      if (!last) return
      const place = placer()
      const around = last.rootBounds ?? (root ?? document.documentElement).getBoundingClientRect()
      report({ ratio: last.intersectionRatio, box: place(last.boundingClientRect), rootBox: place(around) })
    },
    { root: root ?? null, rootMargin: `${margin}px` },
  )
  observer.observe(target)
  return () => observer.disconnect()
}

/** A template may have several. */
function rootElements(node: VNode): Element[] {
  if (node.component) return rootElements(node.component.subTree)
  if (node.el instanceof Element) return [node.el]
  const children = Array.isArray(node.children) ? node.children : []
  return children.flatMap((child) => (isVNode(child) ? rootElements(child) : []))
}
