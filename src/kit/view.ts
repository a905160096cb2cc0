import { isVNode, type ComponentPublicInstance, type VNode } from 'vue'
import { appArea } from './area'
import { viewOf } from './pages/page-view'

export interface Box {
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
  const origin = appArea()?.getBoundingClientRect()
  return roots
    .flatMap((root) => [...(root.matches(selector) ? [root] : []), ...root.querySelectorAll(selector)])
    .map((element) => {
      const { left, top, width, height, bottom } = element.getBoundingClientRect()
      const above = origin?.top ?? 0
      return { left: left - (origin?.left ?? 0), top: top - above, width, height, bottom: bottom - above }
    })
}

/** A template may have several. */
function rootElements(node: VNode): Element[] {
  if (node.component) return rootElements(node.component.subTree)
  if (node.el instanceof Element) return [node.el]
  const children = Array.isArray(node.children) ? node.children : []
  return children.flatMap((child) => (isVNode(child) ? rootElements(child) : []))
}
