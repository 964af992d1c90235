/*
 * Draws the promotional banners as SVG text, without image files. Each entry combines two gradient
 * colors, a white drawing for the right side and two lines of Chinese text, which are translated
 * on request. The font sizes shrink with the length of the translation, so that the words stay
 * clear of the drawing.
 */
import { inLanguage, type LangCode } from '../language'

/**
 * The art uses coordinates that are later moved by 20 to the right and 20 down.
 */
type Banner = { from: string; to: string; art: string; words: [title: string, line: string] }

const ring = (x: number, y: number, r: number, opacity: number) =>
  `<circle cx="${x}" cy="${y}" r="${r}" fill="none" stroke="#fff" stroke-width="2" opacity="${opacity}"/>`
const disc = (x: number, y: number, r: number, opacity: number) =>
  `<circle cx="${x}" cy="${y}" r="${r}" fill="#fff" opacity="${opacity}"/>`

const banners: Record<string, Banner> = {
  chains: {
    from: '#3d5afe',
    to: '#7c4dff',
    art:
      ring(590, 170, 120, 0.25) +
      ring(590, 170, 76, 0.4) +
      disc(590, 170, 34, 0.95) +
      disc(710, 170, 14, 0.9) +
      disc(530, 66, 14, 0.75) +
      disc(530, 274, 14, 0.75) +
      disc(655, 130, 9, 0.6),
    words: ['一个账户,多条链', '资产都在这里'],
  },
  gas: {
    from: '#00897b',
    to: '#26c6a0',
    art:
      ring(600, 180, 112, 0.25) +
      `<path d="M622 70 532 204h58l-16 96 94-138h-60z" fill="#fff" opacity="0.95"/>`,
    words: ['使用 Gas 代付', '每天 3 笔免费代付'],
  },
  receive: {
    from: '#f4511e',
    to: '#ff9e40',
    art: `<g fill="#fff" opacity="0.95"><path d="M510 90h70v70h-70zm14 14v42h42v-42z" fill-rule="evenodd"/><path d="M620 90h70v70h-70zm14 14v42h42v-42z" fill-rule="evenodd"/><path d="M510 200h70v70h-70zm14 14v42h42v-42z" fill-rule="evenodd"/><path d="M534 114h22v22h-22zM644 114h22v22h-22zM534 224h22v22h-22zM620 200h22v22h-22zM668 200h22v22h-22zM644 224h22v22h-22zM620 248h22v22h-22zM668 248h22v22h-22zM594 114h14v46h-14zM594 186h14v14h-14z"/></g>`,
    words: ['扫一扫,就能收款', '把地址变成二维码'],
  },
}

/** The number of full-size letters that fit next to the drawing. */
const TITLE_LETTERS = 24

/** Returns a banner for the home screen as an SVG of 800 by 400. */
export function bannerArt(name: string, lang: LangCode): string | undefined {
  // The own-property check keeps inherited names such as "constructor" from being taken for a
  // banner.
  const banner = Object.hasOwn(banners, name) ? banners[name] : undefined
  if (!banner) return undefined
  const [title = '', line = ''] = banner.words.map((text) => inLanguage(text, lang))
  const words = (y: number, size: number, weight: number, opacity: number, text: string) =>
    `<text x="48" y="${y}" font-family="Sora, Helvetica, 'PingFang SC', 'Noto Sans CJK SC', 'Microsoft YaHei', sans-serif" font-size="${size}" font-weight="${weight}" fill="#fff" opacity="${opacity}">${text}</text>`
  // Chinese, Japanese and Korean characters are twice as wide.
  const isWide = /^(zh|ja|ko)/.test(lang)
  // Measures the width in narrow letters and only ever shrinks. For example, an English title of
  // 30 letters gets 33 * 24 / 30 = 26.4, rounded to 26, while one of 20 letters stays at 33.
  const fitFontSize = (size: number, text: string, maxWidth: number) =>
    Math.round(size * Math.min(1, maxWidth / (text.length * (isWide ? 2 : 1))))
  // In wide scripts, 20 units are 10 characters. At size 44 they take 440 pixels from x = 48 and
  // end at 488, just before the outer ring of the "chains" drawing, which starts at 590 - 120 + 20
  // = 490.
  const size = fitFontSize(isWide ? 44 : 33, title, isWide ? 20 : TITLE_LETTERS)
  const lineSize = fitFontSize(25, line, 34)
  // Later elements cover earlier ones, so the order is background, faint corner disc, drawing,
  // words. The disc reaches beyond the edge and is cut off there.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="800" height="400" viewBox="0 0 800 400"><defs><linearGradient id="ground" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="${banner.from}"/><stop offset="1" stop-color="${banner.to}"/></linearGradient></defs><rect width="800" height="400" fill="url(#ground)"/>${disc(760, 380, 170, 0.07)}<g transform="translate(20 20)">${banner.art}</g>${words(200, size, 700, 1, title)}${words(248, lineSize, 400, 0.85, line)}</svg>`
}
