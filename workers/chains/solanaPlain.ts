import type { AccountMeta, Address, Instruction } from '@solana/kit'
import { SystemInstruction } from '@solana-program/system'
import { findAssociatedTokenPda, TokenInstruction } from '@solana-program/token'
import { STAKE_PROGRAM, SYSTEM_PROGRAM, TOKEN_PROGRAMS } from './solanaTrial'

/** They make accounts of the wallet ready, or take rights back. */
const HARMLESS: (number | undefined)[] = [
  TokenInstruction.InitializeAccount,
  TokenInstruction.InitializeAccount2,
  TokenInstruction.InitializeAccount3,
  TokenInstruction.InitializeImmutableOwner,
  TokenInstruction.GetAccountDataSize,
  TokenInstruction.SyncNative,
  TokenInstruction.Revoke,
]
/** They name the account that pays first, and an amount right after their own number. */
const GIVES: (number | undefined)[] = [
  TokenInstruction.Transfer,
  TokenInstruction.TransferChecked,
  TokenInstruction.Approve,
  TokenInstruction.ApproveChecked,
]

/** Behind the instruction's number, an address and the seed's length. */
const SEED_AT = 44

/** What plain instructions may take: of the coin in lamports, and of the one token that is paid. */
type Most = { lamports: bigint; units: bigint; mint: Address }

/**
 * Whether a transaction keeps to what its owner agreed to, as far as its own words tell. A node can hide
 * accounts from a trial, but not this.
 */
export async function saysNoMore(
  instructions: readonly Instruction[],
  wallet: Address,
  most: Most,
): Promise<boolean> {
  let { lamports, units } = most
  for (const { programAddress, accounts = [], data = new Uint8Array() } of instructions) {
    const bytes = new DataView(Uint8Array.from(data).buffer)
    const [first, second] = accounts.map(certainAddress)
    if (programAddress === SYSTEM_PROGRAM && first === wallet) {
      const kind = bytes.getUint32(0, true)
      const isMove = [SystemInstruction.TransferSol, SystemInstruction.CreateAccount].includes(kind)
      // An account whose address comes from a seed names that first. Counted from the end of the data, the
      // amount could be anything: the chain lets more bytes follow.
      const place = isMove
        ? 4
        : kind === SystemInstruction.CreateAccountWithSeed
          ? SEED_AT + Number(bytes.getBigUint64(SEED_AT - 8, true))
          : -1
      if (place < 0) return false
      lamports -= bytes.getBigUint64(place, true)
    }
    if (programAddress === STAKE_PROGRAM) return false // nobody pays with staked coins
    const isOfTokens = TOKEN_PROGRAMS.includes(programAddress)
    if (!isOfTokens || !accounts.some(({ address }) => address === wallet)) continue
    const [kind] = data
    if (HARMLESS.includes(kind)) continue
    if (kind === TokenInstruction.CloseAccount && second === wallet) continue
    const seeds = { owner: wallet, mint: most.mint, tokenProgram: programAddress }
    if (!GIVES.includes(kind) || first !== (await findAssociatedTokenPda(seeds))[0]) return false
    units -= bytes.getBigUint64(1, true)
  }
  return lamports >= 0n && units >= 0n
}

/** What stands in a lookup table is known from the node alone. */
const certainAddress = (account: AccountMeta) =>
  'lookupTableAddress' in account ? undefined : account.address
