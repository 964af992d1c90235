import {
  type Address,
  address,
  appendTransactionMessageInstructions,
  type Blockhash,
  compileTransaction,
  createNoopSigner,
  createTransactionMessage,
  getBase64EncodedWireTransaction,
  pipe,
  type SignatureBytes,
  setTransactionMessageFeePayer,
  setTransactionMessageLifetimeUsingBlockhash,
} from '@solana/kit'
import { getTransferSolInstruction } from '@solana-program/system'
import {
  findAssociatedTokenPda,
  getCreateAssociatedTokenIdempotentInstruction,
  getTransferCheckedInstruction,
  TOKEN_PROGRAM_ADDRESS,
} from '@solana-program/token'
import { rpc } from '../../../workers/chains/node'
import type { Service } from '../../context'
import { depositAddress, keeperSigner } from './keeper'
import { contractOf, type Order } from './order'

/** What an account must hold to stay alive, in lamports. */
export const LEAST_DEPOSIT = 890_880n

/** A transaction that the seller still has to sign: it moves the sold coins to the order's account. */
export async function solanaDeposit(service: Service, order: Order): Promise<string> {
  const seller = address(order.seller)
  const instructions = contractOf(order.sold)
    ? await tokenTransfer(service, order)
    : [
        getTransferSolInstruction({
          source: createNoopSigner(seller),
          destination: address(depositAddress('SOL', order.id)),
          amount: order.soldUnits,
        }),
      ]
  const { value } = await rpc<{ value: { blockhash: string; lastValidBlockHeight: number } }>(
    `${service.origin}/chain/sol`,
    'getLatestBlockhash',
    [{ commitment: 'confirmed' }],
  )
  const lifetime = {
    blockhash: value.blockhash as Blockhash,
    lastValidBlockHeight: BigInt(value.lastValidBlockHeight),
  }
  const transaction = compileTransaction(
    pipe(
      createTransactionMessage({ version: 0 }),
      (draft) => setTransactionMessageFeePayer(seller, draft),
      (draft) => setTransactionMessageLifetimeUsingBlockhash(lifetime, draft),
      (draft) => appendTransactionMessageInstructions(instructions, draft),
    ),
  )
  const { signatures, messageBytes } = transaction
  const helper = keeperSigner.addresses.SOL as Address
  if (!(helper in signatures)) return getBase64EncodedWireTransaction(transaction)
  const signature = await keeperSigner.eddsa('SOL', Uint8Array.from(messageBytes))
  return getBase64EncodedWireTransaction({
    ...transaction,
    signatures: { ...signatures, [helper]: signature as SignatureBytes },
  })
}

/** The exchange pays for the account that the tokens need. */
async function tokenTransfer({ chains }: Service, { id, seller, sold, soldUnits }: Order) {
  const owner = address(depositAddress('SOL', id))
  const mint = address(sold.address)
  const helper = address(keeperSigner.addresses.SOL ?? '')
  await chains.fund({ chain: 'SOL', address: helper, amount: '0.01' })
  const accountOf = async (holder: Address) =>
    (await findAssociatedTokenPda({ owner: holder, mint, tokenProgram: TOKEN_PROGRAM_ADDRESS }))[0]
  const [source, destination] = await Promise.all([accountOf(address(seller)), accountOf(owner)])
  return [
    getCreateAssociatedTokenIdempotentInstruction({
      payer: createNoopSigner(helper),
      ata: destination,
      owner,
      mint,
    }),
    getTransferCheckedInstruction({
      source,
      mint,
      destination,
      authority: createNoopSigner(address(seller)),
      amount: soldUnits,
      decimals: sold.decimals,
    }),
  ]
}
