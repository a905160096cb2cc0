import { shallowReactive } from 'vue'
import type { Page } from '@/kit/pages'
import { getTopPage } from './navigation'

/** With a note, what it leads to stands below its name. */
export type ActionItem = string | { name: string; note: string }

interface ActionSheet {
  label: string
  items: readonly ActionItem[]
  /** It stands over this one alone. */
  page: Page | null
  /** null while it is closed. */
  resolve: ((index: number) => void) | null
}

/** A choice between a few things to do: one at a time. */
export const actionSheet = shallowReactive<ActionSheet>({ label: '', items: [], page: null, resolve: null })

/** Answers the item's index, -1 for none. `label` is what a screen reader calls the choice. */
export function chooseAction(label: string, items: readonly ActionItem[]): Promise<number> {
  settleAction(-1)
  return new Promise((resolve) => Object.assign(actionSheet, { label, items, page: getTopPage(), resolve }))
}

export function settleAction(index: number): void {
  const { resolve } = actionSheet
  actionSheet.resolve = null
  resolve?.(index)
}
