import type { Side } from '@/rules/board'
import type { GameSoundName } from '@/services/sound/sound-player'

/** The stamp on a finished game as the viewer sees it: won, lost, drawn. */
export type ResultStamp = 'sheng' | 'fu' | 'he'

/** How one can go on after a game. */
export type Rematch = 'again' | 'continue' | 'retry' | 'close'

/** The tip and voice that a game ends with. */
export function resultTipKind(reason: unknown, stamp: ResultStamp): GameSoundName {
  const text = String(reason ?? '')
  if (/困毙|stalemate/i.test(text)) return 'gameStalemate'
  if (/将死|绝杀|checkmate/i.test(text)) return 'gameCheckmate'
  return stamp === 'sheng' ? 'gameWin' : 'gameLose'
}

/** `result`: 1 red has won, 2 black, 3 nobody. Whoever watches sees that somebody has won. */
export function resultKindForViewer(result: number, { mySide, isSpectator }: { mySide: Side | null; isSpectator: boolean }): ResultStamp {
  if (result !== 1 && result !== 2) return isSpectator && result !== 3 ? 'sheng' : 'he'
  const isLost = !isSpectator && (result === 1) === (mySide === 'black')
  return isLost ? 'fu' : 'sheng'
}

export function spectatorResultText(result: number, redName: string, blackName: string): string {
  const [red, black] = [redName || '红方', blackName || '黑方']
  if (result === 1) return `${red} 战胜 ${black}`
  return result === 2 ? `${black} 战胜 ${red}` : `${red} 与 ${black} 战和`
}
