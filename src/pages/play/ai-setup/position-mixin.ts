/*
 * Gives a page its choice of starting position as a fen string, where "" means the standard start.
 * A tap on a category row sets sheetCate, from which the options in sheetItems are computed, and
 * taking an option closes the sheet and runs that option's own action. A choice ends in
 * chooseStart, which sets the fen and its label together. A typed FEN goes to the editor page
 * first, and what was edited there arrives only when the page calls readEditedFen.
 */
import { normalizeFenText } from '@/rules/position-text'
import { isPlainObject, record, type PlainObject } from '@/core/json'
import { toast } from '@/kit/dialogs'
import { pageMixin } from '@/kit/pages'
import { takeEditedFen } from '@/services/ai/edited-fen'
import { navigatePage } from '@/utils/navigation'
import { computerApi } from '@/wiring'
import type { SetupPage } from './setup-page'

/** The category whose positions the user sets up himself. */
const ownCategory = '开局'

interface StartOption {
  name: string
  run(): void
}

/** Where the game begins: the standard start, a position of the server's categories, or one of the user's own. */
export interface SetupPosition {
  cate: PlainObject
  /** "" is the standard start. */
  cateFen: string
  /** Category and option that it comes from. */
  catePick: { category: string; label: string } | null
  sheetOpen: boolean
  sheetCate: string
  fenInputOpen: boolean
  readonly cateKeys: string[]
  readonly sheetItems: StartOption[]
  loadCate(): Promise<void>
  cateLabel(category: string): string
  onCateRow(category: string): void
  onCateOption(option: StartOption): void
  chooseStart(fen: string, category: string, label: string): void
  editPosition(fen: string): void
  onFenSubmit(text: string): void
  readEditedFen(): void
}

export const positionMixin = pageMixin<SetupPage, SetupPosition>({
  data: () => ({ cate: {}, cateFen: '', catePick: null, sheetOpen: false, sheetCate: '', fenInputOpen: false }),

  computed: {
    cateKeys() {
      return Object.keys(this.cate)
    },
    sheetItems() {
      if (this.sheetCate !== ownCategory) {
        const { names, fenOf } = optionsOf(this.cate[this.sheetCate])
        // The fen is looked up only when the option is taken. A name without a position gives "",
        // which chooseStart takes as the standard start.
        return names.map((name) => ({ name, run: () => this.chooseStart(fenOf(name), this.sheetCate, name) }))
      }
      return [
        { name: '输入FEN', run: () => void (this.fenInputOpen = true) },
        { name: '编辑局面', run: () => this.editPosition(this.cateFen) },
        ...(this.cateFen ? [{ name: '清空局面', run: () => this.chooseStart('', ownCategory, '') }] : []),
      ]
    },
  },

  methods: {
    async loadCate() {
      this.cate = await computerApi.loadRobotLayout()
    },

    cateLabel(category) {
      // Only the row that the position came from shows its label; after a pick in one category the
      // others read 请选择, as does a row whose label is empty.
      return (this.catePick?.category === category && this.catePick.label) || '请选择'
    },

    onCateRow(category) {
      this.sheetCate = category
      this.sheetOpen = true
    },

    onCateOption(option) {
      this.sheetOpen = false
      option.run()
    },

    chooseStart(fen, category, label) {
      this.cateFen = fen
      // An empty fen drops the pick too, so no row keeps a label for a position that is gone.
      this.catePick = fen ? { category, label } : null
    },

    editPosition(fen) {
      // With "" the && yields "" and the path gets no query. A FEN holds spaces and slashes, so it
      // has to be encoded.
      void navigatePage(`/pages/play/ai-fen-edit${fen && `?fen=${encodeURIComponent(fen)}`}`)
    },

    onFenSubmit(text) {
      const fen = normalizeFenText(text)
      if (!fen) return toast('fen数据不合法')
      this.fenInputOpen = false
      this.editPosition(fen)
    },

    readEditedFen() {
      const fen = takeEditedFen()
      // When nothing was edited, the earlier choice stays.
      if (fen) this.chooseStart(fen, ownCategory, '编辑局面')
    },
  },
})

function optionsOf(category: unknown): { names: string[]; fenOf(name: string): string } {
  const { actions, list } = record(category)
  const positions = record(list)
  // An action may be an object with a name or the bare name: { name: 'A' } and 'A' both give 'A'.
  // A missing name becomes "" and is filtered out below.
  const names = Array.isArray(actions) ? actions.map((action) => String((isPlainObject(action) ? action.name : action) ?? '')) : []
  return {
    names: names.filter(Boolean),
    fenOf(name) {
      const position = positions[name]
      return isPlainObject(position) ? String(position.fen ?? '') : ''
    },
  }
}
