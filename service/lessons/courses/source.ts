import type { TeacherSource } from './teachers'

/** A course as it is written: its films, texts and records are all made of this. */
export interface CourseSource {
  id: number
  title: string
  teacher: TeacherSource
  /** On the cover: two or three characters, and the part of a position that begins with this file and row. */
  cover: { word: string; position: string; corner: readonly [file: number, row: number] }
  /** Paragraphs of plain text. */
  about: readonly string[]
  /** What its buyers are told. */
  notice?: string
  /** Names of `categories.ts`. */
  category: string
  family?: string
  difficulty: Difficulty
  /** For whom it is meant. */
  strength: string
  /** None: it is free. The one for ever counts when nobody chooses. */
  plans: readonly CoursePlan[]
  /** The struck price. */
  usual?: number
  /** Opens to holders of a course membership. */
  forMembers?: boolean
  chapters: readonly ChapterSource[]
}

export const difficulties = ['入门', '初级', '中级', '高级'] as const
export type Difficulty = (typeof difficulties)[number]

/** Prices in yuan; -1 days are for ever. */
export interface CoursePlan {
  name: string
  price: number
  days: number
}

/** Courses that belong together, in this order; all of them at once cost `price`. */
export interface SeriesSource {
  id: number
  title: string
  /** Where there is little room. */
  short: string
  about: string
  price: number
  days: number
  courses: readonly CourseSource[]
}

export interface ChapterSource {
  title: string
  sections: readonly SectionSource[]
}

/** Moves and words: "炮二平五 {words} 马8进7 {words} (马2进3 {a variation})". "绝杀" stands only where it is mate. */
export interface SectionSource {
  /** Of all courses: its file is named after it. */
  id: number
  title: string
  /** A free trial. */
  free?: boolean
  /** Stand right under it in the catalogue. */
  tasks?: readonly TaskSource[]
  kind: 'video' | 'audio' | 'text'
  /** Where the line begins, with the side to move; without it the start of a game. */
  position?: string
  line: string
  /** How it stands at the end of the line: an engine has to agree. */
  verdict: Verdict
}

export type Verdict = '红胜' | '红优' | '均势' | '黑优' | '黑胜' | '和棋'

/** A position to play out against the computer. */
export interface TaskSource {
  /** Of all courses and sections. */
  id: number
  /** What is asked of the learner, who has the side to move. */
  title: string
  position: string
  /** He mates with the next move. */
  mateInOne?: boolean
}
