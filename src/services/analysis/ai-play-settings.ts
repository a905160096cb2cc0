import type { AnalysisRequest } from '@/core/protocol/engine'
import type { Side } from '@/rules/board'
import type { ResendWatchdog } from './resend-watchdog'

type Strength = Required<Pick<AnalysisRequest, 'movetime' | 'rule'>> & Pick<AnalysisRequest, 'manMachine'>

const intervalMs = 20_000
const resends = 2

/** The side that the computer plays, how it plays, and where it may move. */
export class AiPlaySettings {
  side: Side | null = null
  private strength: Strength = { movetime: 5, rule: 0 }
  private armedNodeId: number | null = null
  private readonly watchdog: ResendWatchdog

  constructor(watchdog: ResendWatchdog) {
    this.watchdog = watchdog
  }

  /** Holds from the next request on. */
  settings(strength: Partial<Strength>): void {
    this.strength = { ...this.strength, ...strength }
  }

  /** The computer moves only where the game has just arrived, never where the user looks back. */
  arm(nodeId: number): void {
    this.disarm()
    this.armedNodeId = nodeId
  }

  disarm(): void {
    this.armedNodeId = null
    this.watchdog.clear()
  }

  isArmed(nodeId: number): boolean {
    return this.armedNodeId === nodeId
  }

  startWatchdog(): void {
    this.watchdog.start(intervalMs, resends)
  }

  payloadArgs(): Strength & Pick<AnalysisRequest, 'aiRed' | 'aiBlack'> {
    return { ...this.strength, aiRed: this.side === 'red', aiBlack: this.side === 'black' }
  }
}
