/** What users tell those who run the service, and what came of it. */

export const reportCategories = ['cheat', 'curse', 'duan', 'sex', 'nickname', 'avatar', 'other'] as const
export type ReportCategory = (typeof reportCategories)[number]

export const reportStates = { waiting: 0, upheld: 1, checked: 2, refused: 3 } as const
export type ReportState = (typeof reportStates)[keyof typeof reportStates]

export interface ReportRecord {
  id: number
  nickname: string
  /** Unix seconds. */
  addtime: number
  status: ReportState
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
