import { reactive } from 'vue'

interface ModalOptions {
  title?: string | null
  content?: unknown
  showCancel?: boolean | null
  confirmText?: string | null
  cancelText?: string | null
  contentAlign?: 'center' | 'left' | 'justify' | null
  /** False: only the buttons answer. */
  maskClose?: boolean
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
  resolve: null as Settle | null,
})

const modalQueue: { opts: ModalOptions; resolve: Settle }[] = []

/** Asks the user; one question at a time, in the order they came. True for the confirm button. */
export function queueModal(opts: ModalOptions = {}): Promise<boolean> {
  return new Promise((resolve) => {
    modalQueue.push({ opts, resolve })
    showNextModal()
  })
}

function showNextModal(): void {
  if (modalState.show) return
  const next = modalQueue.shift()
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
  try {
    settle?.(confirmed)
  } finally {
    showNextModal()
  }
}
