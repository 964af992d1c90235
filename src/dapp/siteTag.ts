import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'

/**
 * Proves which site a message comes from. Only a page's own script can make it: a site that learned
 * its tag cannot speak for another one, as from a frame inside of it.
 */
export const siteTag = (viewSecret: string, origin: string): string =>
  bytesToHex(sha256(utf8ToBytes(`${viewSecret} ${origin}`)))
