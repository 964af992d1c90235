/*
 * Turns a PDF into one JPEG and one thumbnail per page, and returns the page count and the aspect
 * ratio of the first page. Pages are rendered one after another, each written to disk before the
 * next begins. Any failure ends the whole run, but files already written stay in the folder.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { Canvas, SKRSContext2D } from '@napi-rs/canvas'
import { refuseKey } from './refuse'

const LONG_SIDE = 1600
const THUMBNAIL_WIDTH = 200

type CanvasFactory = {
  create(width: number, height: number): { canvas: Canvas; context: SKRSContext2D }
}

type Options = { folder: string; mostPages: number; onPage(done: number, total: number): void }

/**
 * Page 7 becomes 0007.jpg, so sorting by name gives the page order up to page 9999.
 */
const fileName = (page: number) => `${String(page).padStart(4, '0')}.jpg`

/**
 * Never returns, so a promise with this as its catch handler keeps the type of its successful
 * result.
 */
function unreadable({ name }: Error): never {
  const reason = name === 'PasswordException' ? 'pdfEncrypted' : 'pdfBroken'
  throw refuseKey(`live.media.err.${reason}`)
}

/** Renders the pages of a document into the folder "p", and thumbnails into "t". */
export async function renderPages(bytes: Buffer, { folder, mostPages, onPage }: Options) {
  const { getDocument } = await import('pdfjs-dist/legacy/build/pdf.mjs')
  const library = dirname(createRequire(import.meta.url).resolve('pdfjs-dist/package.json'))
  // The library wants a plain Uint8Array rather than a Buffer. It appends file names directly to
  // the two folder paths, hence their final slash.
  const loading = getDocument({
    data: new Uint8Array(bytes),
    standardFontDataUrl: `${join(library, 'standard_fonts')}/`,
    cMapUrl: `${join(library, 'cmaps')}/`,
    cMapPacked: true,
    isEvalSupported: false,
    verbosity: 0,
  })
  try {
    const document = await loading.promise.catch(unreadable)
    const { numPages } = document
    // Uses the canvas of the library, because text needs objects of the same copy.
    const canvases = document.canvasFactory as CanvasFactory
    // Checked before the folders are made and any page is rendered.
    if (numPages > mostPages) throw refuseKey('live.media.err.tooManyPages')
    for (const size of ['p', 't']) mkdirSync(join(folder, size), { recursive: true, mode: 0o700 })

    let aspect = 1
    for (let number = 1; number <= numPages; number++) {
      // Reports the pages finished so far, from 0 to one less than the total. If the callback
      // throws, rendering stops.
      onPage(number - 1, numPages)
      const page = await document.getPage(number).catch(unreadable)
      const { width, height } = page.getViewport({ scale: 1 })
      if (number === 1) aspect = width / height
      // Scales the longer side to 1600 pixels: a page of 612 by 792 is enlarged about 2.02 times,
      // to a width of 1237.
      const viewport = page.getViewport({ scale: LONG_SIDE / Math.max(width, height) })
      const { canvas, context } = canvases.create(
        Math.ceil(viewport.width),
        Math.ceil(viewport.height),
      )
      await page.render({ canvasContext: context as never, viewport }).promise.catch(unreadable)
      writeFileSync(join(folder, 'p', fileName(number)), await canvas.encode('jpeg', 85))

      // The same page gets a thumbnail of 200 by 259. The minimum of 1 keeps very wide pages from
      // rounding to a height of 0.
      const small = canvases.create(
        THUMBNAIL_WIDTH,
        Math.max(1, Math.round((THUMBNAIL_WIDTH * height) / width)),
      )
      // Shrinks the finished picture, so each page is rendered only once.
      small.context.drawImage(canvas, 0, 0, small.canvas.width, small.canvas.height)
      writeFileSync(join(folder, 't', fileName(number)), await small.canvas.encode('jpeg', 75))
      page.cleanup()
    }
    return { pages: numPages, aspect: Math.round(aspect * 1000) / 1000 }
  } finally {
    // Releases the document after errors too.
    await loading.destroy()
  }
}
