export { filterToasts, toast } from './dialogs/toast'
export { hideLoading, showLoading } from './dialogs/loading'
