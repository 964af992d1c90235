export type Size = { width: number; height: number }
/** A rectangle in canvas units. */
export type Box = { x: number; y: number; w: number; h: number }

const SMALLEST_BOX = 40

const clamp = (value: number, min: number, max: number) => Math.max(min, Math.min(value, max))

/** Returns the largest canvas with the picture's aspect ratio that fits the stage. */
export function fitCanvas(picture: Size, stage: Size): Size {
  const ratio = picture.width / picture.height
  const width = Math.min(stage.width, stage.height * ratio)
  return { width: Math.round(width), height: Math.round(width / ratio) }
}

export const firstBox = ({ width, height }: Size): Box => ({
  x: 0.12 * width,
  y: 0.12 * height,
  w: 0.76 * width,
  h: 0.76 * height,
})

export function moveBox(box: Box, dx: number, dy: number, canvas: Size): Box {
  return {
    ...box,
    x: clamp(box.x + dx, 0, canvas.width - box.w),
    y: clamp(box.y + dy, 0, canvas.height - box.h),
  }
}

/** Resizes the box by its bottom right corner. */
export function resizeBox(box: Box, dx: number, dy: number, canvas: Size): Box {
  return {
    ...box,
    w: clamp(box.w + dx, SMALLEST_BOX, canvas.width - box.x),
    h: clamp(box.h + dy, SMALLEST_BOX, canvas.height - box.y),
  }
}

/** Converts the crop box to pixels of the picture. */
export function cropPixels(box: Box, picture: Size, canvas: Size) {
  const scale = picture.width / canvas.width
  const originX = Math.max(0, Math.round(box.x * scale))
  const originY = Math.max(0, Math.round(box.y * scale))
  return {
    originX,
    originY,
    width: Math.min(picture.width - originX, Math.round(box.w * scale)),
    height: Math.min(picture.height - originY, Math.round(box.h * scale)),
  }
}

/** Keeps the top left corner of a label on the canvas. */
export const moveLabel = (x: number, y: number, canvas: Size) => ({
  x: clamp(x, 0, canvas.width - 20),
  y: clamp(y, 0, canvas.height - 16),
})

export const labelSize = (before: number, dx: number) => clamp(before + 0.3 * dx, 12, 96)
