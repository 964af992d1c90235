import { base58, base64 } from '@scure/base'

/** Reads a length in Solana's compact format: up to three bytes of seven bits, the lowest first. */
function readCount(bytes: Uint8Array, at: number): { count: number; next: number } {
  let count = 0
  for (let index = 0; index < 3; index += 1) {
    const byte = bytes[at + index]
    if (byte === undefined) break
    count |= (byte & 0x7f) << (7 * index)
    if (byte < 0x80) return { count, next: at + index + 1 }
  }
  throw new Error('交易数据无法识别')
}

function bytesOf(text: string): Uint8Array {
  try {
    return base64.decode(text)
  } catch {
    throw new Error('交易数据无法识别')
  }
}

/** Returns the addresses that have to sign a serialized transaction. Throws for other data. */
export function solanaSigners(transaction: string): string[] {
  const bytes = bytesOf(transaction)
  const signatures = readCount(bytes, 0)
  let at = signatures.next + 64 * signatures.count
  if ((bytes[at] ?? 0) & 0x80) at += 1 // prefix of versioned messages
  const signers = bytes[at] ?? 0
  const accounts = readCount(bytes, at + 3)
  const end = accounts.next + 32 * signers
  if (!signers || signers > accounts.count || end > bytes.length) {
    throw new Error('交易数据无法识别')
  }
  return Array.from({ length: signers }, (_, index) =>
    base58.encode(bytes.slice(accounts.next + 32 * index, accounts.next + 32 * (index + 1))),
  )
}
