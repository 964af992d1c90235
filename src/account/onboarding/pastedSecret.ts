import type { ImportDraft } from './usePrivateKeyWallet'

const BASE58 = '[1-9A-HJ-NP-Za-km-z]'

const PATTERNS: [RegExp, Partial<ImportDraft>][] = [
  [/^(0x)?[\da-f]{64}$/i, { kind: 'privatekey', chain: 'EVM' }],
  [RegExp(`^[5KL]${BASE58}{50,51}$`), { kind: 'privatekey', chain: 'EVM' }],
  [RegExp(`^(${BASE58}{86,88}|\\[[\\d,\\s]+\\])$`), { kind: 'privatekey', chain: 'SOL' }],
  [/^[a-z]+(\s+[a-z]+){11,}$/i, { kind: 'mnemonic' }],
]

/** Detects whether the text is a phrase or a private key, whichever field it was pasted into. */
export const kindOfSecret = (secret: string): Partial<ImportDraft> =>
  PATTERNS.find(([pattern]) => pattern.test(secret.trim()))?.[1] ?? {}
