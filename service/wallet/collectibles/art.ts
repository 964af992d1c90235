/**
 * Builds square SVG pictures as text from a number alone, without files or randomness, so the same
 * number gives the same picture each time. Each drawing turns its number into a hue, and the
 * shared frame puts the shapes over a gradient of two colors. The inserted text is fixed here or
 * computed from numbers, so nothing is escaped.
 */
const picture = (from: string, to: string, inside: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="600" height="600" viewBox="0 0 300 300"><defs><linearGradient id="ground" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient></defs><rect width="300" height="300" fill="url(#ground)"/>${inside}</svg>`

const color = (hue: number, saturation: number, lightness: number) =>
  `hsl(${hue % 360} ${saturation}% ${lightness}%)`

/** Draws hills. The time of day depends on the number. */
export function postcardArt(id: number): string {
  const hue = id * 47
  // The remainders keep the whole sun, radius 30, inside the picture: x runs from 60 to 239 and y
  // from 80 to 129. Number 2 gives x 166 and y 92.
  const sun = { x: 60 + ((id * 53) % 180), y: 80 + ((id * 31) % 50) }
  return picture(
    color(hue + 200, 75, 58),
    color(hue + 260, 80, 84),
    `<circle cx="${sun.x}" cy="${sun.y}" r="30" fill="#fff" opacity="0.9"/>
     <path d="M0 190 70 130 130 185 205 110 300 200V300H0z" fill="${color(hue + 220, 45, 44)}"/>
     <path d="M0 235Q80 185 160 228T300 215V300H0z" fill="${color(hue + 230, 50, 30)}"/>`,
  )
}

const drop = 'M150 50C163 90 218 125 218 178A68 68 0 0 1 82 178C82 125 137 90 150 50z'

/** Draws a smiling drop. The color depends on the number. */
export function stickerArt(id: number): string {
  const hue = id * 97 + 180
  return picture(
    color(hue, 85, 92),
    color(hue, 80, 84),
    `<path d="${drop}" fill="${color(hue, 75, 52)}" stroke="#fff" stroke-width="10" stroke-linejoin="round"/>
     <circle cx="128" cy="172" r="8" fill="#fff"/><circle cx="172" cy="172" r="8" fill="#fff"/>
     <path d="M132 194Q150 212 168 194" fill="none" stroke="#fff" stroke-width="7" stroke-linecap="round"/>`,
  )
}
