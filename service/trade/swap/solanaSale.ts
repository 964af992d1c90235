import {
  AccountRole,
  address,
  createNoopSigner,
  getBase64EncodedWireTransaction,
  type Instruction,
  isAddress,
  type SignatureBytes,
} from '@solana/kit'
import {
  getCreateAssociatedTokenIdempotentInstruction,
  TOKEN_PROGRAM_ADDRESS,
} from '@solana-program/token'
import { concat, formatUnits, hexToBytes, toHex } from 'viem'
import { callNode } from '../../chains/askNode'
import { SYSTEM_PROGRAM } from '../../chains/solana/accounts'
import { BRIDGE } from '../../chains/solana/bridgeProgram'
import { tokenAccountOf, transferOf, unsignedTransaction } from '../../chains/solana/transfer'
import type { Service } from '../../context'
import { ServiceError } from '../../errors'
import { otherPurse, TREASURY } from '../../payouts/purse'
import { arrivalWords, contractOf, depositAddress, type Order } from './order'

/** The minimum balance of a Solana account, in lamports. */
export const MIN_DEPOSIT = 890_880n

/** The service's wallet. It pays for new token accounts, and delivers the bought coins. */
const helper = otherPurse(TREASURY)
const helperAddress = helper.addresses.SOL ?? ''

/** Whether an owner already has an account for a token. A new one costs money. */
export async function hasAccountFor(service: Service, owner: string, mint: string) {
  if (!isAddress(owner)) return false
  const place = await tokenAccountOf(owner, address(mint))
  const found = await callNode<{ value: object | null }>(service, 'sol', 'getAccountInfo', [place])
  return found.value !== null
}

/** Returns the instructions that pay the bridge. They contain the recipient and the bought amount. */
async function bridged(order: Order): Promise<Instruction[]> {
  const { sold, soldUnits, seller } = order
  const [owner, deposit] = [address(seller), address(depositAddress(order))]
  const { id, chain, recipient, bought, boughtUnits } = arrivalWords(order)
  const words = [
    id,
    toHex(chain, { size: 32 }),
    recipient,
    bought,
    toHex(boughtUnits, { size: 32 }),
  ]
  const units = new Uint8Array(new BigUint64Array([soldUnits]).buffer)
  const data = Uint8Array.of(1, ...units, ...hexToBytes(concat(words)))
  const wallet = { address: owner, role: AccountRole.WRITABLE_SIGNER }
  const accounts = (to: string, program: string) => [
    wallet,
    { address: address(to), role: AccountRole.WRITABLE },
    { address: address(program), role: AccountRole.READONLY },
  ]
  const mint = contractOf(sold)
  if (!mint) return [{ programAddress: BRIDGE, accounts: accounts(deposit, SYSTEM_PROGRAM), data }]
  const [from, to] = await Promise.all([
    tokenAccountOf(owner, address(mint)),
    tokenAccountOf(deposit, address(mint)),
  ])
  return [
    getCreateAssociatedTokenIdempotentInstruction({
      payer: createNoopSigner(address(helperAddress)),
      ata: to,
      owner: deposit,
      mint: address(mint),
    }),
    {
      programAddress: BRIDGE,
      accounts: [
        ...accounts(to, TOKEN_PROGRAM_ADDRESS),
        { address: from, role: AccountRole.WRITABLE },
      ],
      data,
    },
  ]
}

/** Returns the instructions that exchange both coins in one transaction. */
async function filled({ chains }: Service, order: Order): Promise<Instruction[]> {
  const { seller, recipient, sold, soldUnits, bought, boughtUnits, hasAccount } = order
  const tokenOf = ({ address, decimals }: Order['sold']) =>
    address === 'NATIVE' ? undefined : { address, decimals }
  const amount = formatUnits(boughtUnits, bought.decimals)
  await chains.fund({
    chain: 'SOL',
    address: helperAddress,
    amount,
    token: contractOf(bought) || undefined,
  })
  const payment = { from: seller, to: helperAddress, units: soldUnits, token: tokenOf(sold) }
  const delivery = {
    from: helperAddress,
    to: recipient,
    units: boughtUnits,
    token: tokenOf(bought),
  }
  // If the recipient has closed the account since the quote, the seller pays for a new one.
  const opener = hasAccount ? seller : helperAddress
  return [
    ...(await transferOf({ ...payment, helper: helperAddress })),
    ...(await transferOf({ ...delivery, helper: opener })),
  ]
}

/** Builds the transaction for the seller to sign. */
export async function solanaSale(service: Service, order: Order): Promise<string> {
  // The helper signs below, so nobody may sell in its name.
  if (order.seller === helperAddress) throw new ServiceError(400, '请求参数有误', 'BAD_SELLER')
  await service.chains.fund({ chain: 'SOL', address: helperAddress, amount: '0.01' })
  const isAtOnce = order.bought.chain === 'SOL'
  const instructions = isAtOnce ? await filled(service, order) : await bridged(order)
  const transaction = await unsignedTransaction(service, order.seller, instructions)
  const { signatures } = transaction
  const signed = helperAddress in signatures && {
    [helperAddress]: (await helper.eddsa(
      'SOL',
      Uint8Array.from(transaction.messageBytes),
    )) as SignatureBytes,
  }
  return getBase64EncodedWireTransaction({
    ...transaction,
    signatures: { ...signatures, ...signed },
  })
}
