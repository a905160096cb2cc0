/*
 * Lists the named positions from which the user can play the computer, by category. Each category
 * holds its names twice, in order in actions and as the keys of list that lead to a fen; both are
 * made from the same pairs, so they agree.
 */
import type { RobotLayout } from '@/core/protocol/practice'

type Start = [name: string, fen: string]

/**
 * Names must differ within a category: a second one of the same name would appear twice in
 * actions, but replace the first one's fen in list. Without starts both come out empty.
 */
function category(...starts: Start[]): RobotLayout[string] {
  return { actions: starts.map(([name]) => name), list: Object.fromEntries(starts.map(([name, fen]) => [name, { fen }])) }
}

/** Start positions for games against the computer. The app fills "开局" itself. */
export const robotLayout: RobotLayout = {
  开局: category(),
  // Whoever is to give them: the user may play either side.
  让子: category(
    ['黑方让单马', 'r1bakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w'],
    ['黑方让双马', 'r1bakab1r/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w'],
    ['黑方让单车', '1nbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w'],
    ['黑方让双车', '1nbakabn1/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w'],
    ['红方让单马', 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/R1BAKABNR w'],
    ['红方让单车', 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/1NBAKABNR w'],
  ),
  残局: category(
    ['单马对单士', '4k4/4a4/9/9/9/9/9/4N4/9/3K5 w'],
    ['单车对双士', '3ak4/4a4/9/9/9/9/9/9/9/R3K4 w'],
    ['单车对双象', '2b1k1b2/9/9/9/9/9/9/9/9/R2K5 w'],
    ['马兵对双士', '3ak4/4a4/9/9/2P6/9/9/4N4/9/4K4 w'],
    ['车兵对士象全', '2bak4/4a4/4b4/9/2P6/9/9/9/9/R3K4 w'],
    ['车马对车', '4k4/4a4/4ba3/9/9/9/4N4/9/4r4/R2K5 w'],
  ),
}
