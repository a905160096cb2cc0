import type { normalizeReportRecord } from '@/network/members/account-rows'
import { formatDateTime } from '@/utils/dates'

type Report = ReturnType<typeof normalizeReportRecord>

const waiting = 0
const statuses = ['待审核', '通过', '核查中']

const categories = new Map([
  ['cheat', '软件作弊'],
  ['curse', '粗言秽语'],
  ['duan', '恶意断线'],
  ['sex', '色情|广告|政治敏感'],
  ['nickname', '昵称违规'],
  ['avatar', '头像违规'],
])

export function reportStatus(status: number): string {
  return statuses[status] ?? '驳回'
}

/** A line each; what the one who dealt with it says only when somebody has. */
export function reportDetails(report: Omit<Report, 'id' | 'raw'>): string {
  return [
    `被举报人：${report.nickname}`,
    `类型：${categories.get(report.category) ?? '其他'}`,
    `内容：${report.content}`,
    `举报时间：${formatDateTime(report.addtime)}`,
    `状态：${reportStatus(report.status)}`,
    ...(report.status === waiting ? [] : [`管理员意见：${report.remark || '无'}`, `处理时间：${formatDateTime(report.managetime) || '无'}`]),
  ].join('\n')
}
