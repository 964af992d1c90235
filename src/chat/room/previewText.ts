/** A message that is no text has a tag in its place, such as [图片]. */ // not shown
const ONE_TAG = /^\[[^\]]+\]$/

/** The stored preview of a message as it is shown: tags in the reader's language, words as written. */
export function previewText(
  preview: string | null | undefined,
  t: (text: string) => string,
): string {
  if (!preview) return ''
  // Beside a name it would read as money.
  if (preview === '[代币]') return t('[代币行情]')
  return ONE_TAG.test(preview) ? t(preview) : preview
}
