import { reactive } from 'vue'

interface WoodConfirmOptions {
  message: string
  confirmText?: string | null
  cancelText?: string | null
  hideCancel?: boolean | null
  cancelImg?: string | null
  confirmImg?: string | null
}

export const woodConfirmState = reactive({
  show: false,
  message: '',
  confirmText: '确定',
  cancelText: '取消',
  hideCancel: false,
  cancelImg: '',
  confirmImg: '',
})

let pending: ((confirmed: boolean) => void) | null = null

/** Asks on a board page; a newer question answers the one before with false. */
export function woodConfirm(options: WoodConfirmOptions): Promise<boolean> {
  settle(false)
  Object.assign(woodConfirmState, {
    message: options.message,
    confirmText: options.confirmText ?? '确定',
    cancelText: options.cancelText ?? '取消',
    hideCancel: options.hideCancel ?? false,
    cancelImg: options.cancelImg ?? '',
    confirmImg: options.confirmImg ?? '',
    show: true,
  })
  return new Promise((resolve) => {
    pending = resolve
  })
}

export function decideWoodConfirm(confirmed: boolean): void {
  woodConfirmState.show = false
  settle(confirmed)
}

function settle(confirmed: boolean): void {
  const waiting = pending
  pending = null
  waiting?.(confirmed)
}
