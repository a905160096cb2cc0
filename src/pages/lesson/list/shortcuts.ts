/*
 * Answers a search word that means a function of the app, or another game, rather than a lesson.
 * `findSearchShortcut` goes through one fixed table and drops entries whose feature is off. What
 * it returns either leads to a page or, without one, only carries a title to show.
 */
import { isInfoHidden } from '@/network/review-mode'
import { gateSearchShortcut, withFromParam } from '@/services/membership/purchase-gate'
import { featureFlags } from '@/utils/feature-flags'

export const analysePage = '/pages/analyse/index'

interface Shortcut {
  /**
   * Compared with the lowercased keyword, so Latin letters must be in lower case here.
   */
  words: readonly string[]
  feature?: keyof typeof featureFlags
  title: string
  icon: string
  /** Without one it only says that such lessons aren't to be found here. */
  page?: string
}

const shortcuts: readonly Shortcut[] = [
  { words: ['复盘', 'ai复盘'], feature: 'analyse', title: '复盘拆解（功能）', icon: 'icon-chart-dots', page: analysePage },
  { words: ['签到', '每日签到'], feature: 'lesson', title: '每日签到（功能）', icon: 'icon-gift', page: '/pages/lesson/sign-in' },
  { words: ['客服', '联系客服', '人工客服', '反馈', '意见反馈'], title: '问题反馈（功能）', icon: 'icon-message-circle', page: '/pages/mine/feedback' },
  { words: ['vip', '开通vip', '会员'], title: '课程VIP（功能）', icon: 'icon-crown', page: withFromParam('/pages/mine/vip', gateSearchShortcut) },
  { words: ['我的课程'], feature: 'lesson', title: '我的课程（功能）', icon: 'icon-school', page: '/pages/lesson/my-lesson' },
  { words: ['五子棋'], feature: 'play', title: '本应用暂无五子棋课程', icon: 'icon-info-circle' },
  { words: ['围棋'], feature: 'play', title: '本应用暂无围棋课程', icon: 'icon-info-circle' },
  { words: ['国际象棋', '国象'], feature: 'play', title: '本应用暂无国际象棋课程', icon: 'icon-info-circle' },
]

/** What somebody may have meant who looks for it among the lessons. */
export function findSearchShortcut(keyword: string): Shortcut | null {
  const word = keyword.trim().toLowerCase()
  // The whole word has to match: " VIP " becomes "vip" and is found, "vip课" is not.
  const found = shortcuts.find(({ words, feature }) => words.includes(word) && (!feature || featureFlags[feature]))
  if (!found) return null
  // Entries with a page pass in any case; the mere notices are held back while `isInfoHidden` says
  // so.
  return found.page || !isInfoHidden() ? found : null
}
