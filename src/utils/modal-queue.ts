import { effectScope, reactive, watch } from 'vue'
import { isOpenPage, type Page } from '@/kit/pages'
import { getTopPage, isTopPage } from './navigation'

interface ModalOptions {
  title?: string | null
  content?: unknown
  showCancel?: boolean | null
  confirmText?: string | null
  cancelText?: string | null
  contentAlign?: 'center' | 'left' | 'justify' | null
  /** False: only the buttons answer, not the back key either. */
  maskClose?: boolean
  /** It follows the user; else it belongs to the page that he sees when it comes. */
  everywhere?: boolean
  /** Takes the question back, which counts as a no. */
  signal?: AbortSignal
  /** Hears of the back key and of a tap beside the question: who did that has chosen neither button, though it counts as a no. */
  onDismiss?(): void
  success?(choice: { confirm: boolean; cancel: boolean }): void
}

type Settle = (confirmed: boolean) => void

/** The request on show; one record for the whole app. */
export const modalState = reactive({
  show: false,
  title: '',
  content: '',
  showCancel: true,
  confirmText: '确定',
  cancelText: '取消',
  contentAlign: 'center' as 'center' | 'left' | 'justify',
  maskClose: true,
  /** What the back key answers: a notice that can only be confirmed is. null: it answers nothing. */
  backAnswer: false as boolean | null,
  onDismiss: undefined as ModalOptions['onDismiss'],
  resolve: null as Settle | null,
})

interface Question {
  opts: ModalOptions
  /** The question waits while another one is on top, and goes with it: then nothing that was to follow happens. */
  page: Page | null
  resolve: Settle
}

let questions: readonly Question[] = []
let shown: Question | null = null
let following = false

/** Asks the user; one question at a time, in the order they came. True for the confirm button. */
export function queueModal(opts: ModalOptions = {}): Promise<boolean> {
  followPages()
  return new Promise((resolve) => {
    const question = { opts, resolve, page: opts.everywhere ? null : getTopPage() }
    questions = [...questions, question]
    opts.signal?.addEventListener('abort', () => withdraw(question))
    showNextModal()
  })
}

/** Whoever asks first may be a component, and end. */
function followPages(): void {
  if (following) return
  following = true
  effectScope(true).run(() => watch(getTopPage, showNextModal))
}

function withdraw(question: Question): void {
  if (shown === question) return resolveModal(false)
  if (!questions.includes(question)) return
  drop(question)
  question.resolve(false)
}

function drop(question: Question): void {
  questions = questions.filter((other) => other !== question)
}

function showNextModal(): void {
  questions = questions.filter(({ page }) => !page || isOpenPage(page))
  const next = questions.find(({ page }) => isTopPage(page)) ?? null
  if (next === shown) return
  shown = next
  modalState.show = next !== null
  if (!next) return
  const { opts, resolve } = next
  Object.assign(modalState, {
    title: opts.title ?? '提示',
    content: String(opts.content ?? ''),
    showCancel: opts.showCancel !== false,
    confirmText: opts.confirmText ?? '确定',
    cancelText: opts.cancelText ?? '取消',
    contentAlign: opts.contentAlign ?? 'center',
    maskClose: opts.maskClose ?? opts.showCancel !== false,
    backAnswer: opts.maskClose === false ? null : opts.showCancel === false,
    onDismiss: opts.onDismiss,
    resolve(confirmed: boolean) {
      try {
        opts.success?.({ confirm: confirmed, cancel: !confirmed })
      } finally {
        resolve(confirmed)
      }
    },
  })
}

export function resolveModal(confirmed: boolean): void {
  if (!shown) return
  const settle = modalState.resolve
  drop(shown)
  shown = null
  modalState.show = false
  modalState.resolve = null
  try {
    settle?.(confirmed)
  } finally {
    showNextModal()
  }
}
