import type { DecodeQr } from './decodeQr.types'

/** The sizes to try, in pixels. Photos are larger than necessary, and some codes are only found at one size. */
const SIDES = [1_200, 600, 2_400]

export const decodeQr: DecodeQr = async (pictureUri) => {
  const response = await fetch(pictureUri)
  return findQr(await createImageBitmap(await response.blob()), SIDES)
}

/** Looks for a code after scaling the longer side to each of these lengths. Never enlarges the picture. */
export async function findQr(picture: ImageBitmap, sides: number[]): Promise<string | null> {
  const { default: jsQR } = await import('jsqr')
  const longSide = Math.max(picture.width, picture.height)

  for (const scale of new Set(sides.map((side) => Math.min(1, side / longSide)))) {
    const width = Math.max(1, Math.round(picture.width * scale))
    const height = Math.max(1, Math.round(picture.height * scale))
    const canvas = new OffscreenCanvas(width, height).getContext('2d')
    if (!canvas) return null
    // Without a white background, codes in transparent pictures would be black on black.
    canvas.fillStyle = '#fff'
    canvas.fillRect(0, 0, width, height)
    canvas.drawImage(picture, 0, 0, width, height)
    const code = jsQR(canvas.getImageData(0, 0, width, height).data, width, height)
    if (code?.data) return code.data
  }
  return null
}
