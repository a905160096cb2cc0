/*
 * Puts a user's report into words, as name and value pairs in the order they are shown. Status and
 * category are first matched against the known values, so one the app doesn't know still gets a
 * text.
 */
import { reportNames } from '@/components/user/report-types'
import { memberOf } from '@/core/json'
import { reportCategories, reportStates, type ReportState } from '@/core/protocol/reports'
import type { normalizeReportRecord } from '@/network/members/account-rows'
import { formatDateTime } from '@/utils/dates'

type Report = ReturnType<typeof normalizeReportRecord>
type Detail = [name: string, value: string]

const states: Readonly<Record<ReportState, string>> = {
  [reportStates.waiting]: '待审核',
  [reportStates.upheld]: '通过',
  [reportStates.checked]: '核查中',
  [reportStates.refused]: '驳回',
}

export function reportStatus(status: number): string {
  // An unknown status reads as refused. The fallback applies only when no member was found, so a
  // known status of 0 would keep its own text.
  return states[memberOf(Object.values(reportStates), status) ?? reportStates.refused]
}

/** What the one who dealt with it says only when somebody has. */
export function reportDetails(report: Report): Detail[] {
  // Built for every report but used only once it is no longer waiting: five rows while it waits,
  // seven afterwards. An empty remark or time reads "无".
  const answer: Detail[] = [['管理员意见', report.remark || '无'], ['处理时间', formatDateTime(report.managetime) || '无']]
  return [
    ['被举报人', report.nickname],
    ['类型', reportNames[memberOf(reportCategories, report.category) ?? 'other']],
    ['内容', report.content],
    ['举报时间', formatDateTime(report.addtime)],
    ['状态', reportStatus(report.status)],
    ...(report.status === reportStates.waiting ? [] : answer),
  ]
}
