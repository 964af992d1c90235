import { createHash } from 'node:crypto'

const BLOCK_MS = 3000
const FIRST_BLOCK_AT = Date.UTC(2024, 0, 1)
const FIRST_NUMBER = 57_000_000

export const blockNumber = (now = Date.now()) =>
  FIRST_NUMBER + Math.floor((now - FIRST_BLOCK_AT) / BLOCK_MS)

/** Returns the number followed by a hash, which differs from those of other chains. */
function blockId(seed: string, number: number): string {
  const hash = createHash('sha256').update(`${seed} TRX ${number}`).digest('hex')
  return number.toString(16).padStart(16, '0') + hash.slice(16)
}

export function block(seed: string, number: number) {
  return {
    blockID: blockId(seed, number),
    block_header: {
      raw_data: {
        number,
        timestamp: FIRST_BLOCK_AT + (number - FIRST_NUMBER) * BLOCK_MS,
        parentHash: blockId(seed, number - 1),
        version: 30,
      },
    },
  }
}

/** Returns whether a transaction refers to one of this chain's last 65536 blocks. */
export function isRecentBlock(seed: string, bytes: Uint8Array, hash: Uint8Array): boolean {
  if (bytes.length !== 2 || hash.length !== 8) return false
  const newest = blockNumber()
  const lowBits = Buffer.from(bytes).readUInt16BE()
  const number = newest - ((newest - lowBits) & 0xffff)
  return blockId(seed, number).slice(16, 32) === Buffer.from(hash).toString('hex')
}
