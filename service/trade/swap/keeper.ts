import { base58 } from '@scure/base'
import { entropyToMnemonic } from '@scure/bip39'
import { wordlist } from '@scure/bip39/wordlists/english.js'
import { formatUnits, getAddress, hexToBytes, keccak256, slice, toHex } from 'viem'
import { sendEvm } from '../../../workers/chains/evm'
import type { Job } from '../../../workers/chains/job'
import { sendSolana } from '../../../workers/chains/solana'
import { sendTron } from '../../../workers/chains/tron'
import { keysOfPhrase } from '../../../workers/privatekey/derive'
import { keySigner } from '../../../workers/privatekey/keySigner'
import { evmChains } from '../../chains/catalogue'
import { tronAddress } from '../../chains/tron/address'
import type { Service } from '../../context'
import { contractOf, type Order } from './order'

export const familyOf = (chain: string) => (Object.hasOwn(evmChains, chain) ? 'EVM' : chain)

/** No secret: the money of the local chains is worth nothing. */
const phrase = entropyToMnemonic(hexToBytes(keccak256(toHex('Zelvian exchange'))), wordlist)
export const keeperSigner = keySigner(keysOfPhrase(phrase))

/** More than any payment costs, new accounts and room for new tokens included. */
const FEE: Record<string, string> = { EVM: '0.01', SOL: '0.01', TRX: '30' }

/** Where the coins of one order, and nothing else, arrive. Nobody has its key. */
export function depositAddress(chain: string, orderId: string): string {
  const digest = keccak256(toHex(`deposit ${orderId}`))
  if (chain === 'SOL') return base58.encode(hexToBytes(digest))
  const short = slice(digest, 12)
  return chain === 'TRX' ? tronAddress(short) : getAddress(short)
}

/** Pays what was bought by ordinary transactions, one after the other. */
export function keeper({ chains, origin }: Service) {
  let last: Promise<unknown> = Promise.resolve()

  async function pay({ bought, boughtUnits, recipient }: Order): Promise<string> {
    const { chain, decimals } = bought
    const family = familyOf(chain)
    const amount = formatUnits(boughtUnits, decimals)
    const tokenAddress = contractOf(bought) || undefined
    const address = keeperSigner.addresses[family] ?? ''
    await chains.fund({ chain, address, amount: FEE[family] ?? '0' })
    await chains.fund({ chain, address, token: tokenAddress, amount })
    const jobOn = (node: string): Job => ({
      signer: keeperSigner,
      node: `${origin}/chain/${node}`,
      ensureInTime() {},
    })
    const payment = { to: recipient, amount, tokenAddress }
    if (family === 'SOL') return sendSolana(jobOn('sol'), payment)
    if (family === 'TRX') return sendTron(jobOn('tron'), payment)
    return sendEvm(jobOn(`evm/${chain}`), chain, payment)
  }

  return {
    /** Answers the hash. */
    pay(order: Order): Promise<string> {
      const paid = last.then(() => pay(order))
      last = paid.catch(() => undefined)
      return paid
    },
  }
}
