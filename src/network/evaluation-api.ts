/*
 * Loads the ratings of a membership or a player page by page and turns the raw rows and totals
 * into what can be shown. `fetchTargetEvaluations` picks the call by kind, normalizes each row
 * and, for the first page, adds a summary. The summary is a function of its own that needs no
 * request.
 */
import { numberOf, records, textOf, type FieldsOf } from '@/core/json'
import type { EvaluationRow, Evaluations } from '@/core/protocol/comments'
import { succeeded } from '@/core/protocol/result'
import { profileAvatar } from '@/utils/avatar'
import type { ListPage } from '@/utils/paged-list'
import type { ApiClient } from './api-client'
import { dataOf } from './api-reply'

/** What is rated beside lessons: a membership, or a player of the library. */
export type RatedKind = 'vip' | 'player'

export interface Evaluation {
  id: string
  uid: string
  nickname: string
  avatar: string
  /** 0 to 5 stars. */
  grade: number
  content: string
  reply: string
  addtime: string
  /** Of a lesson's evaluation. */
  lessonid?: string
  /**
   * Like `lessonid`, left unset by `normalizeTargetEvaluation`.
   */
  bookname?: string
}

export interface EvaluationSummary {
  total: number
  /** As it is shown, "" without any. */
  score: string
  scoreLabel: string
  /** The user may write one now. */
  canEvaluate: boolean
  /** He has written one. */
  evaluated: boolean
}

interface TargetEvaluations extends ListPage<Evaluation> {
  /** Of the first page only. */
  summary: EvaluationSummary | null
}

export type EvaluationApi = ReturnType<typeof createEvaluationApi>

export function createEvaluationApi(api: Pick<ApiClient, 'callApi'>) {
  // The two kinds differ in module and in the name of the id: `level_id` or `playerid`.
  const ask = (kind: RatedKind, id: string, page: number) =>
    kind === 'vip' ? api.callApi('vip', 'evaluateList', { level_id: id, page }) : api.callApi('player', 'evaluateList', { playerid: id, page })

  return {
    /** Never fails: without an answer there are none. */
    async fetchTargetEvaluations(kind: RatedKind, id: string, page = 1): Promise<TargetEvaluations> {
      const reply = await ask(kind, id, page).catch(() => null)
      // `finished` is true here as well, so a failed page ends the list just as an empty one does.
      if (!reply || !succeeded(reply)) return { rows: [], finished: true, summary: null }
      const data = dataOf(reply)
      const rows = records<EvaluationRow>(data.list).map(normalizeTargetEvaluation)
      // A short page doesn't end the list, only an empty one: the end shows one request after the
      // last rows.
      return { rows, finished: rows.length === 0, summary: page > 1 ? null : summarizeTargetEvaluations(kind, data) }
    },
  }
}

function normalizeTargetEvaluation(row: FieldsOf<EvaluationRow>): Evaluation {
  const text = (field: keyof EvaluationRow) => textOf(row[field]).trim()
  return {
    id: text('id'), uid: text('uid'), nickname: text('nickname'), avatar: profileAvatar(row.avatar), grade: numberOf(row.grade),
    content: text('content'), reply: text('reply'), addtime: text('addtime'),
  }
}

export function summarizeTargetEvaluations(kind: RatedKind, { total, score, canEvaluate, evaluated }: FieldsOf<Evaluations>): EvaluationSummary {
  const count = numberOf(total)
  // Number('') would be 0 and pass for a real score; NaN keeps a blank one out of sight below.
  const grade = textOf(score).trim() === '' ? NaN : Number(score)
  // A membership's score is a share from 0 to 1, held within those bounds: 0.956 gives "96%", 1.2
  // gives "100%".
  const percent = `${Math.round(100 * Math.min(1, Math.max(0, grade)))}%`
  // A player's score keeps one decimal: 4.56 gives "4.6". NaN yields odd text in both forms, which
  // the check for a finite grade replaces by "".
  const shown = kind === 'vip' ? percent : grade.toFixed(1)
  return {
    total: count,
    score: count > 0 && Number.isFinite(grade) ? shown : '',
    scoreLabel: kind === 'vip' ? '好评率' : '评分',
    canEvaluate: numberOf(canEvaluate) === 1,
    evaluated: numberOf(evaluated) === 1,
  }
}
