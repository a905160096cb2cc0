import { systemClock } from '@/core/clock'
import { withLimit } from '@/core/late'
import { legalMoves } from '@/rules/legality'
import { embeddedProgram, type EngineProgram } from './engine-program'
import type { Engine, Lines, Search } from './search'
import { searchCommands, UciLines } from './uci'

/** Far beyond the time that a search is given: who is silent so long has crashed. */
const longestSilence = 10_000
const longestSearch = 40_000
const longestOpening = 30_000

const setup = ['uci', 'setoption name UCI_Variant value xiangqi', 'setoption name Threads value 1', 'setoption name Hash value 16', 'isready']

/** A real engine: the one in a thread of the service, or another program. */
export class UciEngine implements Engine {
  readonly ready: Promise<void>
  private readonly program: EngineProgram
  private lines?: UciLines

  constructor(program: EngineProgram = embeddedProgram()) {
    this.program = program
    const answer = this.until((text) => text === 'readyok', longestOpening)
    this.say(setup)
    this.ready = answer
    // Whoever waits or searches hears of it.
    this.ready.catch(() => {})
  }

  async search(search: Search): Promise<Lines[]> {
    const lines = new UciLines(search)
    this.lines = lines
    const end = this.until((text) => lines.read(text), search.movetime === undefined ? longestSearch : search.movetime + longestSilence)
    this.say(searchCommands(search))
    await end
    const found = lines.complete
    const known = new Set(legalMoves(search.position))
    if (found.some((list) => list.some(({ moves }) => !known.has(moves[0] ?? '')))) throw new Error('the engine answers nonsense')
    return found
  }

  stop(): void {
    this.lines?.noteStop()
    this.say(['stop'])
  }

  close(): void {
    this.program.close()
  }

  /** An engine thinks in real time, whatever the service's clock says. */
  private async until(isEnd: (text: string) => boolean, longest: number): Promise<void> {
    let stopHearing = (): void => {}
    const end = new Promise<void>((resolve) => {
      stopHearing = this.program.hear((text) => {
        if (isEnd(text)) resolve()
      })
    })
    try {
      await withLimit(Promise.race([end, this.program.crash]), longest, systemClock, () => new Error('the engine is silent'))
    } finally {
      stopHearing()
    }
  }

  private say(commands: readonly string[]): void {
    for (const command of commands) this.program.say(command)
  }
}
