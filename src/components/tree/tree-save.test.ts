/*
 * Runs `useTreeSave` on a real move tree, while the record service, toasts and navigation are
 * mocks. The mocks note what reaches them in `seen` and `service`, and answer with whatever a test
 * has last put there. Each test opens a game with one move played, saves or leaves, and compares
 * toasts, sent bodies and the state of the save.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, type EffectScope } from 'vue'
import type { RecordTags, SaveChessBody } from '@/core/protocol/records'
import type { ResultRecord } from '@/core/protocol/result'
import { modalState, resolveModal } from '@/utils/modal-queue'
import { useMoveTree } from './move-tree'
import { useTreeSave } from './tree-save'

/**
 * Vitest moves `vi.mock` calls above the imports, so what their factories use has to be hoisted
 * with them; an ordinary const would not be initialised yet.
 */
const seen = vi.hoisted(() => ({ toasts: [] as string[], left: 0 }))
/** Answers of the service; an error is a lost one. */
const service = vi.hoisted(() => ({
  saved: [] as SaveChessBody[],
  edited: [] as unknown[],
  saveChess: undefined as unknown,
  editChess: undefined as unknown,
}))

vi.mock('@/kit/dialogs', () => ({ toast: (text: string) => seen.toasts.push(text) }))
vi.mock('@/utils/navigation', () => ({ getTopPage: () => null, isTopPage: () => true, navigateBackOrHome: () => void (seen.left += 1) }))
vi.mock('@/wiring', () => ({
  ensureSocketConnected: async () => {},
  recordService: {
    async saveChess(body: SaveChessBody) {
      service.saved.push(body)
      // A stored Error becomes a rejected request, and a stored promise makes the caller wait
      // until the test resolves it.
      if (service.saveChess instanceof Error) throw service.saveChess
      return service.saveChess
    },
    async editChess(body: unknown) {
      service.edited.push(body)
      return service.editChess
    },
  },
}))

const tags: RecordTags = { title: '拆解', redname: '', blackname: '', result: '4' }
const exit = { title: '退出', content: '保存吗？', cancelText: '不保存' }
const reply = (errno: number, message = '', data: object | null = null): ResultRecord => ({ errno, message, data })

let scope: EffectScope

beforeEach(() => {
  // The mocks hold on to these two objects, so they are refilled in place and not replaced.
  Object.assign(seen, { toasts: [], left: 0 })
  Object.assign(service, { saved: [], edited: [], saveChess: reply(0, '', { chessid: 7 }), editChess: reply(0) })
  scope = effectScope()
})
afterEach(() => scope.stop())

function open() {
  const opened = scope.run(() => {
    const game = useMoveTree()
    return { game, save: useTreeSave(game, 'analyse') }
  })
  if (!opened) throw new Error('no scope')
  opened.game.tree.start()
  opened.game.tree.applyStep('h2e2')
  opened.save.openDialog(tags)
  // `toasts()` empties the list as it reads, so each expectation sees just what was said since the
  // one before.
  return { ...opened, toasts: () => seen.toasts.splice(0).join(), ids: () => service.saved.map(({ chessid }) => chessid) }
}

it('makes one record, whatever is refused or lost on the way', async () => {
  const { save, toasts, ids } = open()
  service.saveChess = new Error('lost')
  await save.submit(tags)
  expect([toasts(), save.dialogOpen, save.saving]).toEqual(['网络异常，请重试', true, false])
  service.saveChess = reply(0, '', { chessid: 7 })
  service.editChess = reply(3)
  await save.submit(tags)
  // The content was saved but the tags were refused: the new id waits in `pendingSaveAsChessid`
  // and the dialog stays open.
  expect([toasts(), save.dialogOpen, save.savedChessid, save.pendingSaveAsChessid]).toEqual(['保存标签失败，请重试', true, '', '7'])
  expect(service.saved[0].attempt).toHaveLength(20)
  // The retry repeats the attempt text, because it is cleared only when a record's id is taken
  // over.
  expect(service.saved[1].attempt).toBe(service.saved[0].attempt)

  save.cancel()
  save.openDialog({ ...tags, title: 'fresh' })
  // While a record waits for its tags, `openDialog` ignores its argument, so "fresh" is dropped
  // and the tags of the failed submit remain.
  expect(save.form).toEqual(tags)
  service.editChess = reply(0)
  await save.submit(tags)
  expect([toasts(), save.dialogOpen, save.savedChessid, save.changed]).toEqual(['已保存', false, '7', false])
  await save.update()
  // The four saves are the lost one, the one with refused tags, its retry and the update. The
  // retry already sends the pending 7. The update has no tags, so the edits stay at two.
  expect([toasts(), ids(), service.edited.length]).toEqual(['已更新', ['', '', '7', '7'], 2])
})

it('sends what the user says about a record, also that he has emptied it', async () => {
  const { save, toasts } = open()
  const named = { ...tags, redname: '甲' }
  save.keepTags(named)
  expect([save.dialogOpen, service.edited]).toEqual([false, []])
  await save.submit(save.form)
  service.editChess = reply(3, '名字过长')
  await save.submit({ ...tags, title: '' })
  expect([toasts(), save.form]).toEqual(['已保存,名字过长', named])
  service.editChess = reply(0)
  // The refused edit left the form at `named`, so the first round still differs from it and is
  // sent. After that the form is empty as well, and the second round sends no edit: three in all.
  for (let i = 0; i < 2; i++) await save.submit({ ...tags, title: '' })
  const sent = { ...tags, title: '', chessid: '7' }
  expect(service.edited).toEqual([{ ...named, chessid: '7' }, sent, sent])
})

it('says when the game was changed while it was saved', async () => {
  const { save, game, toasts } = open()
  const run = save.submit(tags)
  void save.submit(tags)
  // `submit` has taken its payload and edit mark before its first await, so this note is not part
  // of what gets marked as saved.
  game.tree.setNote('妙')
  await run
  expect([toasts(), save.changed, service.saved.length]).toEqual(['已保存提交时内容，期间有新修改，请再次保存', true, 1])
})

it('keeps a late answer from the game that is on screen by then', async () => {
  const { save, game, toasts, ids } = open()
  let answer: (reply: ResultRecord) => void = () => {}
  service.saveChess = new Promise<ResultRecord>((resolve) => void (answer = resolve))
  const run = save.submit(tags)
  // The request goes out only after the connection is awaited. Switching the game before that
  // would end the run without any request, and no late answer could be tried.
  await expect.poll(() => ids()).toEqual([''])
  game.tree.start()
  save.setRecord('')
  answer(reply(0, '', { chessid: 7 }))
  await run
  expect([toasts(), save.savedChessid, save.pendingSaveAsChessid]).toEqual(['', '', ''])
  await save.submit(tags)
  expect(ids()).toEqual(['', ''])
  // `setRecord` cleared the attempt text, so the other game's save gets one of its own.
  expect(service.saved[1].attempt).not.toBe(service.saved[0].attempt)
})

it('leaves only when all is saved, or when the user gives it up', async () => {
  const { save, game, toasts } = open()
  service.saveChess = reply(5, '棋谱过大')
  const ask = async (confirms: boolean) => {
    const asked = save.confirmExit(exit, () => void save.submit(tags))
    expect(modalState.show).toBe(true)
    resolveModal(confirms)
    await asked
    // `confirmExit` doesn't wait for the save it starts, so the end of saving is polled.
    await expect.poll(() => save.saving).toBe(false)
    return [seen.left, toasts()]
  }
  expect(await ask(true)).toEqual([0, '棋谱过大'])
  service.saveChess = reply(0, '', { chessid: 7 })
  expect(await ask(true)).toEqual([1, ''])

  // The first game has left and ignores further exits; a second one is needed to try the other
  // answers.
  const other = open()
  expect(other.game.state.changed).toBe(true)
  const dismissed = other.save.confirmExit(exit, () => {})
  // Dismissing and the button for not saving both resolve to false; only this callback tells them
  // apart.
  modalState.onDismiss?.()
  resolveModal(false)
  await dismissed
  expect(seen.left).toBe(1)
  const asked = other.save.confirmExit(exit, () => {})
  resolveModal(false)
  await asked
  await other.save.confirmExit(exit, () => {})
  expect([seen.left, game.state.changed]).toEqual([2, false])
})
