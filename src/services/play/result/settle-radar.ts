import { numberOf, record } from '@/core/json'
import type { GameEndPush, GameReport } from '@/core/protocol/room'
import { otherSide, type Side } from '@/rules/board'

/** How well a game was played, for the radar of its result. */
export interface SettleRadar {
  middleFen: number
  /** The user's own opening, whatever he played, and the other one's. */
  redKaijuFen: number
  blackKaijuFen: number
  canFen: number
  jsz: number
  /** As they are written: "-" where nothing was missed, which may mean that there was none. */
  canFenS: string
  jszS: string
}

type Reports = GameEndPush['plenk_game_end_data']['report']

export function parseSettleRadar(reports: Reports, side: Side): SettleRadar | null {
  if (!reports?.red || !reports.black) return null
  const whole = (whose: Side, field: keyof GameReport) => Math.trunc(numberOf(record<GameReport>(reports[whose])[field]))
  const [canFen, jsz] = [whole(side, 'can_fen'), whole(side, 'j_s_z')]
  const text = (value: number) => (value === 100 ? '-' : String(value))
  return {
    middleFen: whole(side, 'middle_fen'),
    redKaijuFen: whole(side, 'kaiju_fen'),
    blackKaijuFen: whole(otherSide(side), 'kaiju_fen'),
    canFen,
    jsz,
    canFenS: text(canFen),
    jszS: text(jsz),
  }
}
