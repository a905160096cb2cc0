import { computed, proxyRefs, ref } from 'vue'
import type { Analysis } from '@/components/tree/analysis'
import type { LibraryKind } from '@/core/protocol/engine'
import { gateAnalyseEngine, gateAnalyseLib } from '@/services/membership/purchase-gate'
import { stored } from '@/utils/stored'
import { useComputerSide } from './computer-side'
import { useAiMember } from './member'

const flag = { read: (value: unknown) => String(value) === '1', write: (on: boolean) => (on ? '1' : '0') }
const autoShown = stored('analyseSettingsAutoShown', flag)
const dontShowAgain = stored('analyseSettingsDontShow', flag)
/** The engine that a member begins with. */
const startDepth = stored('analyseStartDepth', { read: (value) => (String(value) === '-1' ? '-1' : '17') })

/** 0 is the engine that all may use, 1 and 2 are those for members. */
export type EngineChoice = 0 | 1 | 2

export type AnalyseSettings = ReturnType<typeof useAnalyseSettings>

/** What the user can choose about an analysis: engine, library, the computer that plays, and what is shown. */
export function useAnalyseSettings(analysis: Analysis) {
  const { session } = analysis
  const open = ref(false)
  const dontShow = ref(dontShowAgain.read())
  const member = useAiMember(() => void (open.value = false))
  const computer = useComputerSide(analysis, member)

  return proxyRefs({
    open,
    dontShow,
    computer,
    /** Arrows for the best moves. */
    hints: ref(true),
    evalBar: ref(true),
    engine: computed((): EngineChoice => (analysis.state.engineLevel === '-1' ? analysis.state.engineIndex : 0)),
    /** As soon as the user is signed in. */
    async load(isPractice: boolean): Promise<void> {
      if (!dontShow.value && !isPractice && !autoShown.read()) {
        open.value = true
        autoShown.write(true)
      }
      const { engineLevel, engineIndex, libraryKind } = session.getState()
      const isMember = await member.load()
      const now = session.getState()
      // What he has chosen meanwhile holds.
      const isUntouched = now.engineLevel === engineLevel && now.engineIndex === engineIndex && now.libraryKind === libraryKind
      if (isMember && isUntouched) session.setEngineAndLibrary(startDepth.read(), 1, 4)
      await computer.load()
    },
    show(): void {
      open.value = true
      void computer.load()
    },
    async changeEngine(choice: EngineChoice): Promise<void> {
      if (choice && !(await member.allows(gateAnalyseEngine))) return
      session.setEngine(choice ? '-1' : '17', choice || 1)
      startDepth.write(choice ? '-1' : '17')
    },
    async changeLibrary(kind: LibraryKind): Promise<void> {
      if (kind < 3 || (await member.allows(gateAnalyseLib))) session.setLibrary(kind)
    },
    changeDontShow(on: boolean): void {
      dontShow.value = on
      dontShowAgain.write(on)
    },
  })
}
