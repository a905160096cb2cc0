import { proxyRefs, ref } from 'vue'
import { toast } from '@/kit/dialogs'

export type BoardOwner = ReturnType<typeof useBoardOwner>

type Owner = 'game' | 'analysis' | 'autoPlay' | 'line' | 'exercise'

/** The one thing that moves the pieces. Whoever takes the board ends what had it before; an analysis ends by itself. */
export function useBoardOwner() {
  const owner = ref<Owner>('game')
  let end = () => {}

  function change(next: Owner, whenOver: () => void): void {
    const endLast = end
    end = whenOver
    owner.value = next
    endLast()
  }

  return proxyRefs({
    owner,
    /** False: the game is analysed, and the user was told so. */
    take(next: 'autoPlay' | 'line' | 'exercise', whenOver: () => void): boolean {
      if (owner.value === 'analysis') toast('AI 分析中，请稍候')
      else change(next, whenOver)
      return owner.value === next
    },
    /** The game is on the board again. */
    release(): void {
      if (owner.value !== 'analysis') change('game', () => {})
    },
    follow({ analysing }: { analysing: boolean }): void {
      if (analysing !== (owner.value === 'analysis')) change(analysing ? 'analysis' : 'game', () => {})
    },
  })
}
