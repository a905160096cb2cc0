import { shallowReactive } from 'vue'

interface ActionSheet {
  label: string
  items: readonly string[]
  /** null while it is closed. */
  resolve: ((index: number) => void) | null
}

/** A choice between a few things to do: one at a time. */
export const actionSheet = shallowReactive<ActionSheet>({ label: '', items: [], resolve: null })

/** Answers the item's index, -1 for none. `label` is what a screen reader calls the choice. */
export function chooseAction(label: string, items: readonly string[]): Promise<number> {
  settleAction(-1)
  return new Promise((resolve) => Object.assign(actionSheet, { label, items, resolve }))
}

export function settleAction(index: number): void {
  const { resolve } = actionSheet
  actionSheet.resolve = null
  resolve?.(index)
}
