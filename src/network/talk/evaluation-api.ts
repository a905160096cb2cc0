import { numberOf, textOf, type FieldsOf } from '@/core/json'
import type { ApiOps } from '@/core/protocol/api-ops'
import type { Evaluations, LessonEvaluationRow } from '@/core/protocol/comments'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import type { ApiClient } from '@/network/api/api-client'
import { dataOf } from '@/network/api/api-reply'
import { apiLists, readPage } from '@/network/list-page'
import { formatServiceTime } from '@/utils/dates'
import type { ListPage } from '@/utils/paged-list'
import { profileAvatar } from '@/utils/pictures/avatar'

/** What is rated beside lessons: a membership, or a player of the library. */
export type RatedKind = 'vip' | 'player'
export type EvaluationKind = RatedKind | 'lesson'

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
  /** The lesson's, where lists name it; else "". */
  lessonid: string
  bookname: string
}

/** What is to be rated, as its card shows it. */
export interface EvaluationTarget {
  name: string
  cover: string
  /** 0 for what is free, or isn't for sale. */
  price: number
  /** A player's, "" for everything else. */
  level: string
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

export interface TargetEvaluations extends ListPage<Evaluation> {
  /** Of the first page only. */
  summary: EvaluationSummary | null
}

export function createEvaluationApi(api: Pick<ApiClient, 'callApi'>) {
  const list = apiLists(api)
  const ask = (kind: RatedKind, id: string, page: number) =>
    kind === 'vip' ? api.callApi('vip', 'evaluateList', { level_id: id, page }) : api.callApi('player', 'evaluateList', { playerid: id, page })

  function askTarget(kind: EvaluationKind, id: string): Promise<ResultRecord<Partial<TargetFields>>> {
    if (kind === 'lesson') return api.callApi('evaluate', 'init', { lessonid: id })
    return kind === 'vip' ? api.callApi('vip', 'evaluateInit', { level_id: id }) : api.callApi('player', 'evaluateInit', { playerid: id })
  }

  return {
    fetchLessonEvaluations: (id: string, page: number) => list('lesson', 'getEvaluateList', { id, page }, normalizeEvaluation),

    /** Of all his lessons, each with the lesson's name. */
    fetchTeacherEvaluations: (id: string, page: number) => list('teacher', 'getEvaluateList', { id, page }, normalizeEvaluation),

    /** The teacher's answer to one of them. */
    replyEvaluation: (lessonid: string, id: string, reply: string) => api.callApi('evaluate', 'reply', { lessonid, id, reply }),

    deleteEvaluationReply: (lessonid: string, id: string) => api.callApi('evaluate', 'delete', { lessonid, id }),

    /** Without a target the user may not rate it, and `message` may say why. */
    async fetchEvaluationTarget(kind: EvaluationKind, id: string): Promise<{ target: EvaluationTarget | null; message: string }> {
      const reply = await askTarget(kind, id)
      return { target: succeeded(reply) ? normalizeTarget(dataOf(reply)) : null, message: reply.message }
    },

    submitEvaluation(kind: EvaluationKind, id: string, evaluation: { grade: number; content: string }): Promise<ResultRecord<null>> {
      if (kind === 'lesson') return api.callApi('evaluate', 'submit', { lessonid: id, ...evaluation })
      if (kind === 'vip') return api.callApi('vip', 'evaluateSubmit', { level_id: id, ...evaluation })
      return api.callApi('player', 'evaluateSubmit', { playerid: id, ...evaluation })
    },

    async fetchTargetEvaluations(kind: RatedKind, id: string, page = 1): Promise<TargetEvaluations> {
      const reply = await ask(kind, id, page)
      const data = dataOf(reply)
      const evaluations = readPage({ ...reply, data: data.list }, normalizeEvaluation, { name: `${kind}/evaluateList`, asked: { page } })
      return { ...evaluations, summary: page > 1 ? null : summarizeTargetEvaluations(kind, data) }
    },
  }
}

/** Each kind has names of its own. */
type TargetFields = ApiOps['evaluate/init']['res'] & ApiOps['vip/evaluateInit']['res'] & ApiOps['player/evaluateInit']['res']

function normalizeTarget(row: FieldsOf<TargetFields>): EvaluationTarget {
  return {
    name: textOf(row.bookname ?? row.level_name ?? row.playername).trim(),
    cover: textOf(row.images ?? row.cover).trim(),
    price: Math.max(0, numberOf(row.price)),
    level: textOf(row.level).trim(),
  }
}

function normalizeEvaluation(row: FieldsOf<LessonEvaluationRow>): Evaluation {
  const text = (field: keyof LessonEvaluationRow) => textOf(row[field]).trim()
  return {
    id: text('id'), uid: text('uid'), nickname: text('nickname'), avatar: profileAvatar(row.avatar), grade: numberOf(row.grade),
    content: text('content'), reply: text('reply'), addtime: formatServiceTime(text('addtime')), lessonid: text('lessonid'), bookname: text('bookname'),
  }
}

export function summarizeTargetEvaluations(kind: RatedKind, { total, score, canEvaluate, evaluated }: FieldsOf<Evaluations>): EvaluationSummary {
  const count = numberOf(total)
  const grade = textOf(score).trim() === '' ? NaN : Number(score)
  const percent = `${Math.round(100 * Math.min(1, Math.max(0, grade)))}%`
  const shown = kind === 'vip' ? percent : grade.toFixed(1)
  return {
    total: count,
    score: count > 0 && Number.isFinite(grade) ? shown : '',
    scoreLabel: kind === 'vip' ? '好评率' : '评分',
    canEvaluate: numberOf(canEvaluate) === 1,
    evaluated: numberOf(evaluated) === 1,
  }
}
