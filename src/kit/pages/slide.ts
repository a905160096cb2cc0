import { wantsLessMotion } from '@/kit/screen/motion'

const pace = { duration: 200, easing: 'cubic-bezier(0.25, 1, 0.5, 1)' }
const aside = 'translateX(100%)'

let running: Animation | null = null

/** Neither a tap nor the next page waits for one that is on its way. */
export function endSlide(): void {
  running?.finish()
}

/** A new page comes from the right, over the one below. */
export function slideIn(box: HTMLElement, below: HTMLElement): void {
  if (wantsLessMotion()) return
  below.classList.add('kit-seen')
  slide(box, [aside, 'none'], () => below.classList.remove('kit-seen'))
}

/** A page that is over goes where it came from. `end` ends what is inside `content`, whose look stays until then. */
export function slideAway(box: HTMLElement, content: HTMLElement, end: () => void): void {
  if (wantsLessMotion()) {
    end()
    return box.remove()
  }
  const putBack = copyPictures(content)
  // Views take themselves out of the document at their end.
  content.removeChild = (child) => child
  end()
  putBack()
  box.inert = true
  box.classList.add('kit-seen')
  delete box.dataset.page
  slide(box, ['none', aside], () => box.remove())
}

function slide(box: HTMLElement, transform: string[], done: () => void): void {
  running = box.animate({ transform }, pace)
  running.finished.then(done, done)
}

/** The engines of boards and charts take their pictures with them. Answers how to put copies in their places. */
function copyPictures(content: HTMLElement): () => void {
  const copies = [...content.querySelectorAll('canvas')].filter(({ width, height }) => width > 0 && height > 0).map((canvas) => {
    const copy = document.createElement('canvas')
    copy.width = canvas.width
    copy.height = canvas.height
    copy.getContext('2d')?.drawImage(canvas, 0, 0)
    const around: HTMLElement[] = []
    for (let place = canvas.parentElement; place; place = place.parentElement) around.push(place)
    return { copy, around, seen: canvas.getBoundingClientRect() }
  })
  return () => {
    for (const { copy, around, seen } of copies) {
      around.find((place) => place.isConnected)?.append(copy)
      copy.style.cssText = `position: absolute; width: ${seen.width}px; height: ${seen.height}px`
      const { left, top } = copy.getBoundingClientRect()
      copy.style.transform = `translate(${seen.left - left}px, ${seen.top - top}px)`
    }
  }
}
