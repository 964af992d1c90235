import { Platform } from 'react-native'

type Options = {
  fontSize: number
  /** Maximum number of lines. */
  lines: number
  /** Minimum scale at which the text is still readable. */
  smallest: number
}

const STEP = 0.04

/** Returns a `ref` that shrinks a text until it fits into its lines. Phones do this by themselves. */
export function fitText({ fontSize, lines, smallest }: Options) {
  if (Platform.OS !== 'web') return undefined
  let resized: ResizeObserver | undefined

  return (element: unknown) => {
    resized?.disconnect()
    if (!(element instanceof HTMLElement)) return

    const range = document.createRange()
    range.selectNodeContents(element)
    const widthOf = (part: Range | HTMLElement) => part.getBoundingClientRect().width

    const isCut = () =>
      element.scrollWidth > element.clientWidth ||
      // The widths are rounded: an overflow of a tenth of a point already cuts off three letters.
      (lines === 1 && widthOf(range) > widthOf(element)) ||
      // Letters extend slightly beyond a narrow line, so only a whole additional line counts.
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
