/*
 * Turns the state of a mistake drill into one line of text and its colour. The phase decides:
 * while a question is open the text is in the idle colour, an engine error is in the failing one,
 * and a finished question goes on to `result`, which words it by pass, seen answer or miss.
 */
import type { DrillState } from '@/services/practice/mistake-drill-controller'

interface Verdict {
  text: string
  color: string
}

const [idle, passedColor, failedColor] = ['#eec6a0', '#2ba346', '#e52323']

/** What the line below the board says; `bestMove` in words. */
export function drillVerdict(state: DrillState, bestMove: string): Verdict {
  const plain = (text: string): Verdict => ({ text, color: idle })
  switch (state.phase) {
    case 'idle': return plain('')
    case 'loading': return plain('引擎分析中…')
    case 'probing': return plain('评级中…')
    case 'error': return { text: '引擎繁忙，点底栏「重评」再试', color: failedColor }
    case 'ready': return plain(state.answerShown ? `正解：${bestMove}（已看答案，本题不计通过）` : '走出你认为最好的一着')
    case 'done': return result(state, bestMove)
  }
}

function result({ grade, passed, terminal }: DrillState, bestMove: string): Verdict {
  if (passed) {
    const how = terminal ? `一着${terminal}` : grade?.isCorrect ? '命中引擎首选' : `评级「${grade?.grade}」`
    return { text: `✓ 答对了！${how}`, color: passedColor }
  }
  // Without a grade the colour falls back to the idle one, and the text below says 未能评级.
  const color = grade?.color ?? idle
  const found = terminal ? `一着${terminal}` : `正解：${bestMove}`
  // The move was right and yet did not pass, so the text names the seen answer as the reason.
  if (grade?.isCorrect) return { text: `${found}（已看答案，本题不计通过）`, color }
  return { text: `${grade?.grade ? `评级「${grade.grade}」` : '未能评级'} · 正解：${bestMove}`, color }
}
