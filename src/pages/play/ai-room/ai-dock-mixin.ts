/*
 * Runs the bar under the board in the AI room: its buttons, the menu with its confirmations, and
 * the settings. Analysis, hints and taking back are limited for users without the membership, so
 * each asks whether a use is left before acting and notes it once it counts. Menu choices other
 * than leaving wait for a confirmation before they reach the game controller.
 */
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import type { MenuItem } from '@/components/play/AnalyseMenuPopup.vue'
import { toast } from '@/kit/dialogs'
import { pageMixin } from '@/kit/pages'
import { showAiVipPaywall } from '@/services/membership/ai-vip-paywall'
import { gateAiRoomAnalyse, gateAiRoomRegret, gateAiRoomTips } from '@/services/membership/purchase-gate'
import type { AppSettings } from '@/services/sound/app-settings'
import { aiMemberProductName } from '@/utils/product'
import { computerApi, pushSoundSettingsToServer, soundPlayer } from '@/wiring'
import type { AiRoomPage } from './ai-room-page'

/** What users without the AI membership get a few times in each game. */
const limitedUses = {
  analyse: { name: '分析', gate: gateAiRoomAnalyse },
  tips: { name: '提示', gate: gateAiRoomTips },
  regret: { name: '悔棋', gate: gateAiRoomRegret },
}

type LimitedUse = keyof typeof limitedUses

/**
 * The starting counts, handed out by reference to the page data and again at each reset, so this
 * object must never be changed in place.
 */
const freeUses: Record<LimitedUse, number> = { analyse: 3, tips: 3, regret: 3 }

type MenuAction = 'qiuhe' | 'renshu' | 'again'

interface DockConfirm {
  key: MenuAction
  content: string
}

const menuItems: MenuItem[] = [
  { key: 'exit', name: '退出', icon: 'iconstep-backward' },
  { key: 'qiuhe', name: '提和', icon: 'iconwoshou' },
  { key: 'renshu', name: '认输', icon: 'iconrenshu' },
  { key: 'again', name: '重来', icon: 'iconreload' },
]

/**
 * Has no entry for "exit", which takes its own way out.
 */
const confirms: DockConfirm[] = [
  { key: 'qiuhe', content: '确定要提和吗？' },
  { key: 'renshu', content: '确定认输吗？' },
  { key: 'again', content: '放弃本局重新开始？' },
]

/** The bar under the board, its menu and its settings. */
export interface AiDock {
  freeUses: typeof freeUses
  isAiMember: boolean
  menuOpen: boolean
  settingsOpen: boolean
  dockConfirm: DockConfirm | null
  readonly dockItems: StepBarItem[]
  readonly settingMenuItems: MenuItem[]
  loadMembership(): Promise<void>
  resetFreeUses(): void
  /** False, with an offer of the membership, when nothing is left. */
  mayUse(key: LimitedUse): boolean
  noteUse(key: LimitedUse): void
  onDockAction(key: string): void
  onAnalyse(): void
  onTips(): void
  onRegret(): void
  onSettingMenuPick(item: MenuItem): void
  onDockConfirm(confirmed: boolean): void
  onSettingsChange(change: Partial<AppSettings>): void
  onBoardFlipChange(flip: boolean): void
}

export const aiDockMixin = pageMixin<AiRoomPage, AiDock>({
  data: () => ({ freeUses, isAiMember: false, menuOpen: false, settingsOpen: false, dockConfirm: null }),

  computed: {
    dockItems() {
      const { showAnalyse, hintShown, isMyTurn, movesIndex } = this
      // Members get a badge of 0 in place of a remaining count.
      const badge = (key: LimitedUse) => (this.isAiMember ? 0 : this.freeUses[key])
      return [
        { key: 'menu', label: '菜单', icon: 'iconicon_xialacaidan' },
        {
          key: 'analyse',
          label: showAnalyse ? '收起' : '分析',
          icon: showAnalyse ? 'iconxingweifenxi' : 'iconsearch',
          badge: badge('analyse'),
        },
        {
          key: 'tips',
          label: hintShown ? '提示开' : '提示关',
          icon: hintShown ? 'icondanchucaidanxianshiyincang' : 'iconmimaxianshiyincang-',
          badge: badge('tips'),
          disabled: !isMyTurn,
        },
        { key: 'regret', label: '悔棋', icon: 'iconfanhui1', badge: badge('regret'), disabled: !isMyTurn || movesIndex < 2 },
        { key: 'settings', label: '设置', icon: 'iconshezhi1' },
      ]
    },
    settingMenuItems: () => menuItems,
  },

  /** A membership that was bought from here counts at once. */
  onShow() {
    // Skipped while there is no game controller yet.
    if (this.ctrl) void this.loadMembership()
  },

  methods: {
    async loadMembership() {
      // Only ever switches the membership on; another level leaves the flag as it is.
      if ((await computerApi.loadQvxVipLevel()) === 1) this.isAiMember = true
    },

    resetFreeUses() {
      this.freeUses = freeUses
    },

    mayUse(key) {
      if (this.isAiMember || this.freeUses[key] > 0) return true
      const { name, gate } = limitedUses[key]
      // The offer isn't awaited: the caller gets false at once and stops.
      void showAiVipPaywall(`免费${name}次数已用完，开通${aiMemberProductName}后无限使用`, gate)
      return false
    },

    noteUse(key) {
      // Makes a copy rather than counting down in place, which would reach the shared starting
      // counts. From 3 it goes to 2, 1 and 0, and the fourth request is then refused.
      if (!this.isAiMember) this.freeUses = { ...this.freeUses, [key]: this.freeUses[key] - 1 }
    },

    onDockAction(key) {
      if (key === 'menu') this.menuOpen = true
      else if (key === 'settings') this.settingsOpen = true
      else if (key === 'analyse') this.onAnalyse()
      else if (key === 'tips') this.onTips()
      else if (key === 'regret') this.onRegret()
    },

    onAnalyse() {
      // Only opening costs a use; closing is free, even with none left.
      if (!this.showAnalyse) {
        if (!this.mayUse('analyse')) return
        this.noteUse('analyse')
      }
      this.toggleAnalyse()
    },

    onTips() {
      // One that is shown or still awaited has been counted.
      if (!this.hintShown && !this.hintAwaited) {
        if (!this.mayUse('tips')) return
        this.noteUse('tips')
      }
      // Reached for switching off as well, which is why a user without uses left can still hide a
      // hint.
      this.onHint()
    },

    onRegret() {
      if (!this.mayUse('regret')) return
      // The use is noted below only after the move was really taken back, so a refusal by the
      // controller costs nothing.
      if (!this.ctrl?.undo()) return toast('当前不能悔棋')
      this.noteUse('regret')
      // Closes the analysis too, so opening it again costs another of its free uses.
      this.showAnalyse = false
    },

    onSettingMenuPick({ key }) {
      this.menuOpen = false
      // Leaving comes before the check for a thinking engine, so it is possible at any time; the
      // other choices have to wait.
      if (key === 'exit') return this.confirmLeave()
      if (this.st?.thinking) return toast('电脑思考中，请稍后')
      this.dockConfirm = confirms.find((confirm) => confirm.key === key) ?? null
    },

    onDockConfirm(confirmed) {
      // Read before the dialog is cleared, as the choice is gone afterwards.
      const key = this.dockConfirm?.key
      this.dockConfirm = null
      if (!confirmed) return
      // The controller decides whether a draw or resigning is allowed yet; a false answer becomes
      // the message, and the game goes on.
      if (key === 'qiuhe' && !this.ctrl?.requestDraw()) toast('30回合内不能提和')
      if (key === 'renshu' && !this.ctrl?.resign()) toast('初始步数太少，拒绝认输')
      if (key === 'again') this.ctrl?.restart()
    },

    onSettingsChange(change) {
      // The player returns the full settings for the page, while the server is sent only what
      // changed.
      this.soundSettings = soundPlayer.updateSettings(change)
      pushSoundSettingsToServer(change)
    },

    onBoardFlipChange(flip) {
      this.setBoardFlipManual(flip)
      // Comes after the flip has been set, so that the history is kept with the board as it now
      // stands.
      this.persistAiHistory()
    },
  },
})
