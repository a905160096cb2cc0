/** What app and service tell each other about the engine: the computer's moves, analyses, levels and the referee. */

type Side = 'red' | 'black'

/** The engine's parameters of a level; the app only hands them on. */
export interface RobotSettingRow {
  level: string
  caltime: string
  kaiju: string
  Cjk?: unknown
}

/** A level of the computer; 1 in `vip` keeps it for members. */
export interface AiLevel extends RobotSettingRow {
  name: string
  vip: 0 | 1
}

export interface AiLevels {
  manMachine: AiLevel[]
  /** The index that a new user is offered. */
  level: number
}

/** Thresholds of games against the computer. */
export interface RobotThresholds {
  /** The fewest plies before a resignation. */
  draw_step: number
  draw_score: number
  retry_time: number
  /** The fewest plies before a draw offer. */
  draw_min_plies: number
  /** The computer declines a draw when it stands at least so well. */
  draw_ai_score: number
  /** 1: the service judges the games too. */
  mm_referee: number
}

/** Comes back unchanged with the move. */
export interface BestMoveParams {
  isAiPlay?: boolean
  currentId?: number
  sessionToken?: number
  requestGeneration?: number
  isClick?: boolean
}

export interface BestMoveRequest {
  type: 'analyse' | 'practice'
  movesIndex: number
  /** Four digits, then "|1" or "|2": the move that the computer should not repeat. */
  changeMove?: string
  /** Board part and side letter. */
  board: string
  robot_setting: RobotSettingRow
  params: BestMoveParams
  isCheck?: 0
  treeType?: 'all_s'
  /** `board` with the clocks behind it. */
  totalFenBoard?: string
  /** The first 20 plies, four digits each. */
  moves?: string[]
  prev_board?: string | null
  move_chess_data?: unknown
  /** These three while the service judges the game; `mmMoves` are all its plies. */
  referee?: 1
  gid?: string
  mmMoves?: string[]
}

/** The service's verdict on the end of a game; 1 red wins, 2 black wins, 3 draw. */
export interface RefereeOver {
  result: 1 | 2 | 3
  reason: string
  /** The record of the game, 0 when none was kept. */
  chessid: number
  flags: string[]
}

/** The user repeats what he may not: `message` tells him what will come of it. */
export interface RefereeWarning {
  fouler: Side
  reason: string
  message: string
}

/** The game as the service has it; the app takes it over. */
export interface RefereeResync {
  fen: string
  mmMoves: string[]
  sideToMove: Side
  why: 'resync'
}

/** `idx` is the ply asked about: each has one push. "off" leaves the rest of the game to the app. */
export type RefereeBlock =
  | { state: 'play'; idx: number; warn?: RefereeWarning }
  | { state: 'over'; idx: number; over: RefereeOver }
  | ({ state: 'resync' } & RefereeResync)
  | { state: 'off' }

/** The answer to the request; the move follows as a push. */
export type BestMoveReply = { referee: RefereeBlock } | null

export interface BestMovePush {
  /** Coordinates, or "checkmate" or "stalemate" when the side has no move. */
  move: string
  /** As red sees it. */
  score: number
  movesIndex: number
  params: BestMoveParams
  referee?: RefereeBlock
}

export interface RefereeStart {
  /** Index of the level. */
  level: number
  /** The computer's side. */
  computer: Side
  fen: string
  client: string
  uniacid?: string | number
  cver?: string
  platform?: string
}

export interface RefereeGame {
  gid: string
  enforce: true
  rules: { draw_step: number; draw_min_plies: number; draw_ai_score: number; natural_limit_plies: number }
}

export const refereeActions = ['draw', 'resign', 'leave'] as const
export type RefereeAction = (typeof refereeActions)[number]

export interface RefereeEnd {
  gid: string
  action: RefereeAction
  mmMoves: string[]
}

export type RefereeEnded =
  | { accepted: true; message: string; why: ''; over: RefereeOver }
  | { accepted: false; message: string; why: 'refused' }
  | ({ accepted: false; message: string } & RefereeResync)

/** Games of masters, of amateurs, what the engines have thought, and openings that have a name. */
export const libraryKinds = { masters: 1, amateurs: 2, cloud: 3, named: 4 } as const
export type LibraryKind = (typeof libraryKinds)[keyof typeof libraryKinds]

/** A request for an analysis; the results are pushes. */
export interface AnalysisRequest {
  /** The asking instance, a full stop and its sequence number. */
  reqId: string
  /** The node that the results belong to. */
  currentId: number
  /** The normal engine, or the high ones. */
  isDepth: '17' | '-1'
  engineIndex: 1 | 2
  /** The library that is asked. */
  isStartLibrary: LibraryKind
  /** The move of the engine that plays a side is wanted. */
  isAiPlay: boolean
  /** "all" wants a library reply too. */
  type: 'all' | 'analyse'
  /** Plies from the root to the position. */
  movesIndex: number
  /** 1: black made the first move of the line. */
  offSign: 0 | 1
  /** Root and asked position, each with its side letter. */
  rootFen: string
  fen: string
  /** The line's moves from the root to the position, in coordinates. */
  moves: string[]
  /** Only these moves are searched. */
  searchMoves?: string[]
  /** The record that is reviewed: what is found is kept with a game that the asker has played. */
  chessid?: number
  caltime?: string
  aiRed?: boolean
  aiBlack?: boolean
  /** Seconds for a move of the engine that plays a side, 0 without a limit. */
  movetime?: number
  rule?: 0 | 1 | 2
  manMachine?: RobotSettingRow & { name: string; vip: '0' | '1'; strength: '0'; value: number }
}

export type AnalysisEcho = Pick<AnalysisRequest, 'reqId' | 'currentId' | 'isDepth' | 'engineIndex' | 'isAiPlay' | 'isStartLibrary'>

export type AnalysisRow = [depth: number, score: number, moves: string[]]
/** The score stands twice: readers that find 0 in the first take the second. */
export type OpeningRow = [move: string, redWins: number, draws: number, blackWins: number, score?: number, score2?: number]
export type EndingRow = [move: string, unread: string, result: string, mate: string]

/** Scores of the engine count for the side that made the line's first move, those of the libraries for red. */
export type AnalysisResult =
  | {
      type: 1
      /** A text when the side to move has no move. */
      result: AnalysisRow[] | string
      score: number
      depth: number
      /** The position belongs to a known opening. */
      isKjk?: boolean
    }
  | {
      type: 0
      result: OpeningRow[]
      /** The one of these moves that an arrow or the computer may follow. */
      followed?: string
    }
  | { type: 2; result: EndingRow[] }

export type AnalysisPush = { movesIndex: number; params: AnalysisEcho } & AnalysisResult
