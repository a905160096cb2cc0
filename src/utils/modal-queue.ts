import { reactive } from 'vue'

interface ModalOptions {
  title?: string | null
  content?: unknown
  showCancel?: boolean | null
  confirmText?: string | null
  cancelText?: string | null
  contentAlign?: 'center' | 'left' | 'justify' | null
  /** False: only the buttons answer, not the back key either. */
  maskClose?: boolean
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
  resolve: Settle
}

const modalQueue: Question[] = []
let shown: Question | null = null

/** Asks the user; one question at a time, in the order they came. True for the confirm button. */
export function queueModal(opts: ModalOptions = {}): Promise<boolean> {
  return new Promise((resolve) => {
    const question = { opts, resolve }
    modalQueue.push(question)
    opts.signal?.addEventListener('abort', () => withdraw(question))
    showNextModal()
  })
}

function withdraw(question: Question): void {
  if (shown === question) return resolveModal(false)
  const place = modalQueue.indexOf(question)
  if (place < 0) return
  modalQueue.splice(place, 1)
  question.resolve(false)
}

function showNextModal(): void {
  if (modalState.show) return
  const next = modalQueue.shift()
  if (!next) return
  shown = next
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
    show: true,
  })
}

export function resolveModal(confirmed: boolean): void {
  if (!modalState.show) return
  const settle = modalState.resolve
  modalState.show = false
  modalState.resolve = null
  shown = null
  try {
    settle?.(confirmed)
  } finally {
    showNextModal()
  }
}
