import { Platform } from 'react-native'

type Look = {
  fontSize: number
  /** How many lines the text may take. */
  lines: number
  /** The least share of its size at which it can still be read. */
  smallest: number
}

const STEP = 0.04

/** A `ref` that draws a text smaller until it fits into its lines: phones do so by themselves. */
export function fitText({ fontSize, lines, smallest }: Look) {
  if (Platform.OS !== 'web') return undefined
  let resized: ResizeObserver | undefined

  return (element: unknown) => {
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
