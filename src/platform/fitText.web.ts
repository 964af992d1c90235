import type { FitText } from './fitText.types'

const STEP = 0.04

export const fitText: FitText = ({ fontSize, lines, smallest }) => {
  let resized: ResizeObserver | undefined

  return (element) => {
    resized?.disconnect()
    if (!(element instanceof HTMLElement)) return

    const letters = document.createRange()
    letters.selectNodeContents(element)
    const widthOf = (part: Range | HTMLElement) => part.getBoundingClientRect().width

    const isCut = () =>
      element.scrollWidth > element.clientWidth ||
      // Those are whole points: a tenth of one too many already costs three letters.
      (lines === 1 && widthOf(letters) > widthOf(element)) ||
      // Letters reach a little beyond a narrow line: only a whole line more is one too many.
      (lines > 1 && element.scrollHeight > element.clientHeight + fontSize / 2)

    const fit = () => {
      let scale = 1
      element.style.fontSize = `${fontSize}px`
      while (scale > smallest && isCut()) {
        scale = Math.max(smallest, scale - STEP)
        element.style.fontSize = `${fontSize * scale}px`
      }
    }
    fit()

    resized = new ResizeObserver(() => requestAnimationFrame(fit))
    resized.observe(element)
    if (element.parentElement) resized.observe(element.parentElement)
  }
}
