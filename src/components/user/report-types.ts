/*
 * Gives each report category its Chinese label and lists the pairs in the order of
 * `reportCategories`.
 */
import { reportCategories, type ReportCategory } from '@/core/protocol/reports'

export interface ReportType {
  type: ReportCategory
  name: string
}

/**
 * The `Record` type makes a category without a label fail to compile.
 */
export const reportNames: Readonly<Record<ReportCategory, string>> = {
  cheat: '软件作弊',
  curse: '粗言秽语',
  duan: '恶意断线',
  sex: '色情|广告|政治敏感',
  nickname: '昵称违规',
  avatar: '头像违规',
  other: '其他',
}

export const userReportTypes: readonly ReportType[] = reportCategories.map((type) => ({ type, name: reportNames[type] }))
