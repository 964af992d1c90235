import { hasVisibleText, text } from '../fields'

/** Validates public texts and removes excessive spaces and empty lines. */
export const words = (most: number, mostLines: number) =>
  text(most).transform((sent) => {
    const lines = sent.replace(/\n\s*\n/g, '\n\n').split('\n')
    const last = lines.splice(mostLines - 1).join(' ')
    return hasVisibleText(sent) ? [...lines, last].join('\n').trim() : ''
  })
