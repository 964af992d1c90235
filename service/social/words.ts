import { isSeen, text } from '../fields'

/**
 * What people write for all to read, without the gaps and the endless lines that push everything else off
 * the screen.
 */
export const words = (most: number, mostLines: number) =>
  text(most).transform((sent) => {
    const lines = sent.replace(/\n\s*\n/g, '\n\n').split('\n')
    const last = lines.splice(mostLines - 1).join(' ')
    return isSeen(sent) ? [...lines, last].join('\n').trim() : ''
  })
