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

/** Returns the address of a wallet's account for a token. */
export const tokenAccountOf = async (owner: Address, mint: Address) =>
  (await findAssociatedTokenPda({ owner, mint, tokenProgram: TOKEN_PROGRAM_ADDRESS }))[0]

type Transfer = {
  from: string
  to: string
  units: bigint
  /** Absent for SOL. */
  token?: { address: string; decimals: number }
  /** Pays for the recipient's token account if there is none. */
  helper: string
}

/** Returns the instructions that transfer SOL or tokens between two wallets. */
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

/** Returns an unsigned transaction with the latest blockhash. */
export async function unsignedTransaction(
  service: Service,
  payer: string,
  instructions: Instruction[],
) {
  const { value } = await callNode<{ value: Newest }>(service, 'sol', 'getLatestBlockhash', [])
  return unsigned(address(payer), instructions, value)
}
