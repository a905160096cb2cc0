/*
 * Measures how fast the library answers once it has grown far beyond its own games. It takes in
 * the whole library, copies it onto itself until the ids reach the wanted number, gives one user
 * games, judgements and mistakes of his own, and then sends each question through a connection as
 * a client would. It prints the size of the database and a time for each question; the wished-for
 * limits are not checked by the code, so whoever runs it compares them himself.
 */
import { startFen } from '@/rules/position'
import { LocalService } from '../testing/local-service'

/**
 * Compared with the highest id in library_game, not with a count of games.
 */
const wanted = 200_000
const ownGames = 5000
const user = 1001
const fen = `${startFen} - - 0 1`
/**
 * The start after h2e2: the cannon's row 1C5C1 has become 1C2C4, and black is to move.
 */
const afterCannon = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C2C4/9/RNBAKABNR b - - 1 1'

/** The whole library once more, played by others. */
const doubling = [
  `insert into chess (id, origin, result, at, open, doc) select id + :games, origin, result, at, open, doc from chess where origin = 9`,
  `insert into library_player select id + :players, char(0x4e00 + id + :players) || substr(name, 2), cat, level, games, engine from library_player`,
  `insert into library_event select id + :events, parent + (parent > 0) * :events, year, :events || name from library_event`,
  `insert into library_game select chess + :games, pool, red + :players, black + :players, result, at, event + (event > 0) * :events, section, round, opening from library_game`,
  `insert into tree_position select position, chess + :games, pool, move, result from tree_position order by position, chess`,
  `insert into tree_game select iif(owner like 'player %', 'player ' || (substr(owner, 8) + :players), owner), side, chess + :games, opening, result, scored from tree_game`,
  `update tree_move set red = 2 * red, draw = 2 * draw, black = 2 * black`,
  `update tree_opening set red = 2 * red, draw = 2 * draw, black = 2 * black`,
]

/** Wished for: with 200,000 games every answer within 50 ms and the file below 1 GB; the statistics of 5,000 own games within 100 ms. */
export async function bench(print: (line: string) => void): Promise<void> {
  // With so high a limit GameBase takes every line, as long as the file has no more than a
  // million.
  const local = new LocalService({ libraryGames: 1_000_000 })
  const { service } = local
  const { gameBase, store } = service
  // An empty table gives null, which becomes 0.
  const most = (table: string, column: string): number => Number(store.row(`select max(${column}) as most from ${table}`)?.most)
  gameBase.open()
  while (most('library_game', 'chess') < wanted) {
    // Measured once before the eight statements run. The first of them already raises the highest
    // id in chess, and the later ones must shift by the same amount or the copied rows would no
    // longer point at each other.
    const sizes = { games: most('chess', 'id'), players: most('library_player', 'id'), events: most('library_event', 'id') }
    // Puts the numbers into the text in place of :games, :players and :events. With 50,000 as the
    // highest id in chess, game 7 is copied to 50,007.
    for (const sql of doubling) store.write(sql.replace(/:(games|players|events)/g, (_, name: keyof typeof sizes) => String(sizes[name])))
  }
  // The user borrows masters' games, so no new records are needed; the two statements below build
  // on these rows and must come after.
  store.write(`insert into tree_game select 'user ${user}', 1, chess, opening, result, 0 from tree_game where owner = 'masters' limit ${ownGames}`)
  store.write(`insert into judged_game select 'user ${user}', 1, chess, 80, 70, 60, 100 from tree_game where owner = 'user ${user}'`)
  // One mistake for each game, of the kind 'm' that the last question asks for.
  store.write(`insert into mistake select owner, 'm', '', chess, 30 from tree_game where owner = 'user ${user}'`)
  // Pages times page size, so pages that are free at the moment count too.
  const bytes = Number(store.row('select page_count * page_size as bytes from pragma_page_count(), pragma_page_size()')?.bytes)
  print(`library: ${store.row('select count(*) as games from library_game')?.games} games in ${Math.round(bytes / 1e6)} MB`)

  const line = local.connect(user, () => {})
  line.enter()
  // What is printed, the route, and the body that is sent.
  const questions: [what: string, route: string, body: object][] = [
    ['newest games', 'ws.wsHandler.searchChess', {}],
    ['keyword of few', 'ws.wsHandler.searchChess', { keyword: '顾云岫' }],
    ['keyword of many', 'ws.wsHandler.searchChess', { keyword: '屏风马' }],
    ['keyword of none', 'ws.wsHandler.searchChess', { keyword: '没有这个人' }],
    ['red and black', 'ws.wsHandler.searchChess', { redName: '顾云岫', blackName: '沈砚秋' }],
    ['two names', 'ws.wsHandler.searchChess', { name1: '顾云岫', name2: '沈砚秋' }],
    ['part of a name', 'ws.wsHandler.searchChess', { name1: '云岫' }],
    ['event', 'ws.wsHandler.searchChess', { competeName: '松涛杯' }],
    ['opening', 'ws.wsHandler.searchChess', { chessName: '单提马' }],
    ['years', 'ws.wsHandler.searchChess', { beginTime: 1_556_600_000, overTime: 1_556_700_000 }],
    ['name and years', 'ws.wsHandler.searchChess', { name1: '顾云岫', beginTime: 1_556_600_000, overTime: 1_656_700_000 }],
    ['page 100', 'ws.wsHandler.searchChess', { page: 100 }],
    ['hot words', 'ws.wsHandler.searchInit', {}],
    ['players', 'ws.wsHandler.getPlayers', { page: 1, cat: '' }],
    ['player', 'ws.wsHandler.getPlayer', { id: 1 }],
    ['his games', 'ws.wsHandler.searchChess', { playerid: 1 }],
    ['his opponents', 'ws.wsHandler.getPlayerVs', { playerid: 1 }],
    ['events', 'ws.wsHandler.getEventList', { op: 'newEventList' }],
    ['folder', 'ws.wsHandler.getEventList', { op: 'getList', pid: 0 }],
    ['players of an event', 'ws.wsHandler.getEventList', { op: 'getEventPlayerList', eventId: 4 }],
    ['masters’ moves', 'tree.treeHandler.getUserTree', { type: 'players', role: 'r', fen }],
    ['masters’ games', 'tree.treeHandler.getChessesByFen', { type: 'players', role: 'r', fen: afterCannon }],
    ['computer’s games', 'tree.treeHandler.getChessesByFen', { type: 'all_AI', role: 'r', fen: afterCannon }],
    ['masters’ openings', 'tree.treeHandler.getUserKjCategories', { type: 'players', role: 'r', pid: 0 }],
    ['own moves', 'tree.treeHandler.getUserTree', { type: 'user_s', role: 'r', fen }],
    ['own games', 'tree.treeHandler.getChessesByFen', { type: 'user_s', role: 'r', fen }],
    ['own openings', 'tree.treeHandler.getUserKjCategories', { type: 'user_s', role: 'r', pid: 0 }],
    ['own statistics', 'tree.treeHandler.getUserStatistics', { type: 'user_s', op: 'init' }],
    ['own mistakes', 'tree.treeHandler.getUserStatistics', { type: 'user_s', op: 'getFens', l_type: 'm' }],
  ]
  const times: string[] = []
  for (const [what, route, body] of questions) {
    const runs: number[] = []
    // Five runs, of which the middle one counts, so a slow first run doesn't spoil the figure: 9,
    // 3, 4, 3 and 5 ms are sorted to 3, 3, 4, 5, 9 and give 4.0.
    for (let run = 0; run < 5; run++) {
      const begun = performance.now()
      const { errno } = await line.ask(route, body)
      // Any other code stops the bench, since the time of a failed question would say nothing.
      if (errno !== 0 && errno !== 2003) throw new Error(`${what}: ${errno}`)
      runs.push(performance.now() - begun)
    }
    times.push(`${what} ${runs.sort((a, b) => a - b)[2]!.toFixed(1)}`)
  }
  print(`library, in ms: ${times.join(', ')}`)
  local.close()
}
