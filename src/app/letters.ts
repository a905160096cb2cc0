const sizes = ['tiny', 'small', 'body', 'title', 'large', 'display']
const weights = [400, 600]
/** Those that pages show most. */
const letters = '棋局暂无的已请中加分失开后载看有对败课查重一用可程关录下信不在手我息方没试入评谱友到新选取消成全存收定部时回面去未黑网确提名红通人还员除和点数置好搜络等完步个设级胜更上页输号会图续复0123456789:'

/** Browsers measure each letter in each size and weight when it is first laid out: the first pages would wait for it. `rest` comes before each moment's work. */
export async function prepareLetters(rest: () => Promise<void>): Promise<void> {
  const sample = document.createElement('span')
  sample.style.cssText = 'position: fixed; visibility: hidden; white-space: nowrap'
  sample.textContent = letters
  document.body.append(sample)
  for (const size of sizes) {
    for (const weight of weights) {
      await rest()
      sample.style.font = `${weight} var(--mn-size-${size})/1.5 var(--mn-font)`
      sample.getBoundingClientRect()
    }
  }
  sample.remove()
}
