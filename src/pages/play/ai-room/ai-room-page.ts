import type { AiBoardPage } from '@/board/old/ai-board-mixin'
import type { FittedBoardPage } from '@/board/old/board-fit-mixin'
import type { AiAnalysisView } from './ai-analysis-mixin'
import type { AiDock } from './ai-dock-mixin'
import type { AiRoom } from './ai-room-mixin'
import type { AiSettle } from './ai-settle-mixin'

type Board = Omit<FittedBoardPage, 'stageFitBlocked'> & Omit<AiBoardPage, 'ctrl' | 'settle'>

/** A game against the computer, as all features of its page see it. */
export interface AiRoomPage extends Board, AiRoom, AiAnalysisView, AiSettle, AiDock {}
