import type { GameSoundName } from '@/services/sound/sound-player'

/** The stamp on a finished game as the viewer sees it: won, lost, drawn. */
export type ResultStamp = 'sheng' | 'fu' | 'he'

/** The tip and voice that a game ends with. */
export function resultTipKind(reason: unknown, stamp: ResultStamp): GameSoundName {
  const text = String(reason ?? '')
  if (/困毙|stalemate/i.test(text)) return 'gameStalemate'
  if (/将死|绝杀|checkmate/i.test(text)) return 'gameCheckmate'
  return stamp === 'sheng' ? 'gameWin' : 'gameLose'
}
