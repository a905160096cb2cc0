import { idle } from '@/kit/screen/frames'

const sizes = ['tiny', 'small', 'body', 'title', 'large', 'display']
const weights = [400, 600]

/** Browsers prepare letters for each size and weight when they are first laid out: the first pages would wait for it. */
export async function prepareLetters(): Promise<void> {
  const sample = document.createElement('span')
  sample.style.cssText = 'position: fixed; visibility: hidden'
  sample.textContent = '棋 12:30 AI'
  document.body.append(sample)
  for (const size of sizes) {
    for (const weight of weights) {
      await idle()
      sample.style.font = `${weight} var(--mn-size-${size})/1.5 var(--mn-font)`
      sample.getBoundingClientRect()
    }
  }
  sample.remove()
}
