import type { CaptureView } from './captureView.types'
import { fontFiles } from './fonts'

export const captureView: CaptureView = async (view, { format, quality, scale }) => {
  const { toCanvas } = await import('html-to-image')
  const element = view.current as unknown as HTMLElement | null // Views of react-native-web are elements.
  if (!element) throw new Error('Could not capture the view: it is not mounted')
  const texts = [...element.querySelectorAll<HTMLElement>('[dir="auto"]')]
  const fontEmbedCSS = await facesOf(texts)
  const narrow = addWidth(texts)
  const canvas = await toCanvas(element, { pixelRatio: scale, fontEmbedCSS }).finally(narrow)
  const type = format === 'jpg' ? 'image/jpeg' : 'image/png'
  const file = await new Promise<Blob | null>((done) => canvas.toBlob(done, type, quality))
  if (!file) throw new Error('Could not capture the view: the picture is empty')
  return URL.createObjectURL(file)
}

/** The picture is rendered as a separate document, which needs its own fonts. */
async function facesOf(texts: HTMLElement[]): Promise<string> {
  const used = new Set(texts.map((text) => getComputedStyle(text).fontFamily))
  const faces = [...fontFiles].filter(([name]) => [...used].some((names) => names.includes(name)))
  const rules = faces.map(async ([name, file]) => {
    const data = await dataUrl(await (await fetch(file)).blob())
    return `@font-face { font-family: "${name}"; src: url("${data}") }`
  })
  return (await Promise.all(rules)).join('\n')
}

function dataUrl(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(file)
  })
}

/**
 * Text can be slightly wider in the picture than on the screen, and its last word would wrap. Adds some
 * width, and returns the function to remove it.
 */
function addWidth(texts: HTMLElement[]): () => void {
  const widths = texts.map((text) => text.offsetWidth)
  texts.forEach((text, index) => {
    text.style.minWidth = `${(widths[index] ?? 0) + 2}px`
  })
  return () => {
    for (const text of texts) text.style.minWidth = ''
  }
}
