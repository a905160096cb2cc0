/*
 * Receives messages from a page field and turns them into drawing calls on a board that loads
 * asynchronously. handleCmd decides whether a message's log continues what was applied or its
 * checkpoint must replace it. Commands that come before the board is open wait in a queue, which
 * begin draws in order. teardown cancels a running start and returns to the idle state, from which
 * a later checkpoint can start again.
 */
import { systemClock, type Clock } from '@/core/clock'
import { Newest, pause } from '@/core/late'
import type { ViewHandle } from '@/kit/view'
import type { BoardCommandMessage, BoardStateEntry } from './command'
import { loadBoard, type DrawnBoard } from './load-board'

export interface BoardHostOptions {
  /** Id of the element that shows the board, within the page. */
  hostId: string
  onTapMethod?: string
  /** Called when the board shows everything that was written so far. */
  onReadyMethod?: string
}

interface BoardCmdHost {
  /** Takes what the page's field holds; anything but a message is ignored. */
  handleCmd(message: unknown): void
  teardown(): void
}

/**
 * Three tries in all: at once, 250 ms after the first failure and 1000 ms after the second.
 */
const retryDelays = [250, 1000]

/** The reading end of the board's commands: starts the board, applies each command once, fills gaps from checkpoints. */
export function createBoardCmdHost(
  view: ViewHandle,
  { hostId, onTapMethod = 'onBoardTap', onReadyMethod }: BoardHostOptions,
  load = loadBoard,
  clock: Clock = systemClock,
): BoardCmdHost {
  const starts = new Newest()
  let started = false
  let board: DrawnBoard | null = null
  let waiting: BoardStateEntry[] = []
  let lastSeq = 0
  let epoch = ''

  function handleCmd(message: unknown): void {
    if (!isBoardMessage(message)) return
    const { seq, log, checkpoint } = message
    // Another epoch numbers its commands from the beginning, so the old lastSeq would hide them.
    const isNewMirror = message.epoch !== epoch
    if (isNewMirror) {
      epoch = message.epoch
      lastSeq = 0
    }
    if (checkpoint?.destroyed) {
      teardown()
      // teardown has set this to 0; restoring it keeps a late message from replaying commands up
      // to the destruction.
      lastSeq = seq
    } else if (checkpoint && (!started || isNewMirror || log[0]?.seq > lastSeq + 1)) {
      // The checkpoint covers everything up to seq, so queued commands are dropped. With lastSeq
      // 5, a log that begins at 6 needs no checkpoint, but one that begins at 8 has lost 6 and 7.
      lastSeq = Math.max(lastSeq, seq)
      waiting = []
      if (!started) void start()
      checkpoint.state.forEach(perform)
    } else {
      for (const command of log) {
        // Successive logs overlap, and this applies each number once.
        if (command.seq <= lastSeq) continue
        lastSeq = command.seq
        perform(command)
      }
    }
  }

  function perform(command: BoardStateEntry): void {
    if (board) draw(board, command)
    else waiting.push(command)
  }

  function draw(target: DrawnBoard, command: BoardStateEntry): void {
    // One command that fails is logged and the following ones are still drawn.
    try {
      target.draw(command)
    } catch (error) {
      console.warn(`[boardR/${hostId}] dispatch failed`, command.type, error)
    }
  }

  async function start(): Promise<void> {
    const isCurrent = starts.begin()
    // Set before the first await, so a message that arrives during loading doesn't start a second
    // board.
    started = true
    for (let attempt = 0; ; attempt++) {
      try {
        const open = await load(view.root, hostId)
        // A teardown during loading makes this start stale, and then no board is opened.
        if (isCurrent()) begin(open((tap) => view.call(onTapMethod, tap)))
        return
      } catch (error) {
        if (!isCurrent()) return
        console.warn(`[boardR/${hostId}] start failed`, error)
        if (attempt === retryDelays.length) return giveUp(error)
        await pause(clock, retryDelays[attempt])
        if (!isCurrent()) return
      }
    }
  }

  function begin(opened: DrawnBoard): void {
    board = opened
    for (const command of waiting) draw(opened, command)
    waiting = []
    if (onReadyMethod) view.call(onReadyMethod)
  }

  /** The next message with a checkpoint starts anew. */
  function giveUp(error: unknown): void {
    started = false
    view.call('onBoardStartFailed', error instanceof Error ? error.message : String(error))
  }

  function teardown(): void {
    starts.cancel()
    started = false
    board?.destroy()
    board = null
    waiting = []
    lastSeq = 0
  }

  return { handleCmd, teardown }
}

function isBoardMessage(value: unknown): value is BoardCommandMessage {
  return typeof value === 'object' && value !== null && 'log' in value && Array.isArray(value.log)
}
