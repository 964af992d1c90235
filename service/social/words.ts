import { hasVisibleText, text } from '../fields'

/** Validates public texts and removes excessive spaces and empty lines. */
export const words = (maxLength: number, maxLines: number) =>
  text(maxLength).transform((sent) => {
    const lines = sent.replace(/\n\s*\n/g, '\n\n').split('\n')
    const last = lines.splice(maxLines - 1).join(' ')
    return hasVisibleText(sent) ? [...lines, last].join('\n').trim() : ''
  })
