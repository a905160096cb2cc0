import type { LessonCategory } from '@/network/lessons/lesson-rows'
import type { Phase, PositionClass } from '@/rules/position-class'

const phases: Record<Phase, string> = { opening: '开局', middle: '中局', endgame: '残局' }

/** The kind of lessons that fits a position best: its opening's, else that of its phase. */
export function matchCategory({ opening, phase }: PositionClass, categories: readonly LessonCategory[]): LessonCategory | undefined {
  const firsts = categories.filter(({ isAll, id }) => !isAll && id !== '')
  const seconds = firsts.flatMap((first) => first.second.filter(({ isAll, id }) => !isAll && id !== '' && String(id) !== String(first.id)))
  const family = plainName(opening?.family ?? '')
  const whole = plainName(`象棋${phases[phase]}`)
  return (family ? seconds.find(({ name }) => plainName(name) === family) : undefined)
    ?? firsts.find(({ name }) => plainName(name) === whole)
    ?? firsts.find(({ name }) => plainName(name).includes(phases[phase]))
}

/** People write some pieces in several ways. */
function plainName(name: string): string {
  return name.replace(/\s/g, '').replaceAll('士', '仕').replaceAll('砲', '炮').replaceAll('像', '象')
}

/** What the user reads of a position that was found in a photo. */
export function photoText({ material, opening, phase }: PositionClass, category: string): { title: string; sub: string } {
  const filtered = category ? `已按「${category}」筛选课程` : '为你推荐相关课程'
  if (material) {
    return {
      title: `残局：${material.red}对${material.black}`,
      sub: category ? `已按「${category}」为你推荐课程，也可直接复盘` : '可直接复盘这个局面',
    }
  }
  if (opening) return { title: `识别为：${phase === 'opening' ? '' : '疑似'}${opening.name} · ${phases[phase]}`, sub: filtered }
  return { title: `识别为：${phases[phase]}局面`, sub: phase === 'middle' ? '中局结构已散，为你推荐中局课程，建议直接复盘' : filtered }
}
