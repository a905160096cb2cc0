/** What users tell those who run the service, and what came of it. */

export type ReportCategory = 'cheat' | 'curse' | 'duan' | 'sex' | 'nickname' | 'avatar' | 'other'

export interface ReportRecord {
  id: number
  nickname: string
  /** Unix seconds. */
  addtime: number
  /** 0 waits, 1 upheld, 2 being checked, 3 refused. */
  status: number
  category: ReportCategory
  content: string
  /** What the one who dealt with it says, and when. */
  remark?: string
  managetime?: number
}

export interface FeedbackPicture {
  /** A data URL. */
  content: string
}

export interface FeedbackRecord {
  content: string
  /** Unix seconds. */
  addtime: number
  reply?: string
}
