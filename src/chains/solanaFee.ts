/*
 * Computes what a compiled Solana message costs, before it is sent. Every required signature has a
 * fixed price. The priority fee comes either from the message's config values or from its compute
 * budget instructions, as price per unit times units.
 */
import type { CompiledTransactionMessage } from '@solana/kit'

const LAMPORTS_PER_SIGNATURE = 5000n
const COMPUTE_BUDGET_PROGRAM = 'ComputeBudget111111111111111111111111111111'
const SET_UNIT_LIMIT = 2
const SET_UNIT_PRICE = 3
const UNITS_PER_INSTRUCTION = 200_000n
const MAX_UNITS = 1_400_000n

/** Returns the fee in lamports: the signatures and the priority fee. */
export function solanaFee(message: CompiledTransactionMessage): bigint {
  const signatures = BigInt(message.header.numSignerAccounts) * LAMPORTS_PER_SIGNATURE
  // The newest format contains the total priority fee, as the only value of this size.
  if ('configValues' in message) {
    return message.configValues.reduce(
      (fee, { kind, value }) => (kind === 'u64' ? fee + value : fee),
      signatures,
    )
  }
  let price = 0n
  let limit: bigint | undefined
  let others = 0n
  // Compute budget instructions only set the price and limit, so they don't count towards the
  // default limit.
  for (const { programAddressIndex, data } of message.instructions) {
    if (message.staticAccounts[programAddressIndex] !== COMPUTE_BUDGET_PROGRAM) {
      others += 1n
      continue
    }
    if (!data) continue
    // The copy gives the view a buffer that starts at this instruction's data. Byte 0 is the type,
    // and the little-endian value follows.
    const view = new DataView(new Uint8Array(data).buffer)
    if (data[0] === SET_UNIT_LIMIT) limit = BigInt(view.getUint32(1, true))
    if (data[0] === SET_UNIT_PRICE) price = view.getBigUint64(1, true)
  }
  // An explicit limit counts even if it is 0. Otherwise, two other instructions give 400,000
  // units.
  const units = limit ?? others * UNITS_PER_INSTRUCTION
  const microLamports = price * (units < MAX_UNITS ? units : MAX_UNITS)
  // Rounds up to whole lamports: 400,000 units at 50,000 microlamports cost 20,000, or 25,000 with
  // one signature.
  return signatures + (microLamports + 999_999n) / 1_000_000n
}
