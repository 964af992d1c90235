/*
 * Copies nothing and answers false, whatever the text or time.
 */
import type { CopyWithExpiry } from './sensitiveClipboard.types'

export const copyWithExpiry: CopyWithExpiry = () => false
