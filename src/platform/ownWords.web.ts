/*
 * Looks up the source text unchanged, with no wording of its own.
 */
import type { OwnWords } from './ownWords.types'

export const ownWords: OwnWords = (source, lookUp) => lookUp(source)
