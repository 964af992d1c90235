/** The preview of a message without text is a tag, such as [图片]. */ // not shown
const ONE_TAG = /^\[[^\]]+\]$/

/** Translates the preview of a message if it is a tag. Texts stay as written. */
export function previewText(
  preview: string | null | undefined,
  t: (text: string) => string,
): string {
  if (!preview) return ''
  // Beside a name, a number alone would look like an amount of money.
  if (preview === '[代币]') return t('[代币行情]')
  return ONE_TAG.test(preview) ? t(preview) : preview
}
