import type { AppHooks } from '@/kit/pages'
import { lockOrientation } from '@/kit/device'
import { followSafeTop } from '@/utils/safe-top'

export const appRoot: AppHooks = {
  onLaunch() {
    followSafeTop()
    lockOrientation(false)
  },
  onShow() {},
  onHide() {},
  onError(error) {
    console.error(error)
  },
}
