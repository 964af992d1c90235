import { type Address, address, createNoopSigner, type Instruction } from '@solana/kit'
import { getTransferSolInstruction } from '@solana-program/system'
import {
  findAssociatedTokenPda,
  getCreateAssociatedTokenIdempotentInstruction,
  getTransferCheckedInstruction,
  TOKEN_PROGRAM_ADDRESS,
} from '@solana-program/token'
import { type Newest, unsigned } from '../../../workers/chains/solana'
import type { Service } from '../../context'
import { callNode } from '../askNode'

/** Where a wallet keeps a token. */
export const tokenAccountOf = async (owner: Address, mint: Address) =>
  (await findAssociatedTokenPda({ owner, mint, tokenProgram: TOKEN_PROGRAM_ADDRESS }))[0]

type Transfer = {
  from: string
  to: string
  units: bigint
  /** Absent for SOL. */
  token?: { address: string; decimals: number }
  /** Opens the account that the recipient needs for a token. */
  helper: string
}

/** What moves coins or tokens from one wallet to another. */
export async function transferOf({ from, to, units, token, helper }: Transfer) {
  const [sender, owner] = [address(from), address(to)]
  const authority = createNoopSigner(sender)
  if (!token) {
    return [getTransferSolInstruction({ source: authority, destination: owner, amount: units })]
  }
  const mint = address(token.address)
  const [source, destination] = await Promise.all([
    tokenAccountOf(sender, mint),
    tokenAccountOf(owner, mint),
  ])
  return [
    getCreateAssociatedTokenIdempotentInstruction({
      payer: createNoopSigner(address(helper)),
      ata: destination,
      owner,
      mint,
    }),
    getTransferCheckedInstruction({
      source,
      mint,
      destination,
      authority,
      amount: units,
      decimals: token.decimals,
    }),
  ]
}

/** A transaction of now that still has to be signed. */
export async function unsignedTransaction(
  service: Service,
  payer: string,
  instructions: Instruction[],
) {
  const { value } = await callNode<{ value: Newest }>(service, 'sol', 'getLatestBlockhash', [])
  return unsigned(address(payer), instructions, value)
}
