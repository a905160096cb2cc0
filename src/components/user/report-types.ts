import type { ReportCategory } from '@/core/protocol/reports'

export interface ReportType {
  type: ReportCategory
  name: string
}

export const userReportTypes: readonly ReportType[] = [
  { type: 'cheat', name: '软件作弊' },
  { type: 'curse', name: '粗言秽语' },
  { type: 'duan', name: '恶意断线' },
  { type: 'sex', name: '色情|广告|政治敏感' },
  { type: 'nickname', name: '昵称违规' },
  { type: 'avatar', name: '头像违规' },
  { type: 'other', name: '其他' },
]
