import { createPublicClient, createWalletClient, encodeFunctionData, type Hex } from 'viem'
import type { Service } from '../../context'
import { evmTransport } from '../evmReader'
import { postcardsAbi, postcardsCode, stickersAbi, stickersCode } from './contracts'
import { maker, postcards, stickers } from './pieces'

export const CHAIN = 'POLYGON'
const STICKERS = [1, 2, 3, 4, 5]
const COPIES = 3n

/** Two collections on one of the local chains, made by ordinary transactions. */
export function evmCollections(service: Service) {
  const transport = evmTransport(service, CHAIN)
  const reader = createPublicClient({ transport, pollingInterval: 300 })
  const writer = createWalletClient({ account: maker, transport })
  let last: Promise<unknown> = Promise.resolve()

  async function send(calls: { to?: Hex; data: Hex }[]) {
    let nonce = await reader.getTransactionCount({ address: maker.address, blockTag: 'pending' })
    let hash: Hex = '0x'
    for (const call of calls) {
      hash = await writer.sendTransaction({ ...call, nonce, gas: 2_000_000n, chain: null })
      nonce += 1
    }
    const { status } = await reader.waitForTransactionReceipt({ hash, timeout: 20_000 })
    if (status !== 'success') throw new Error('A collectible was not made')
  }

  const isThere = async () => (await reader.getCode({ address: stickers })) !== undefined

  async function give(owner: Hex, sticker: number) {
    const isNew = !(await isThere())
    if (isNew) await service.chains.fund({ chain: CHAIN, address: maker.address, amount: '1000' })
    await send([
      ...(isNew ? [{ data: postcardsCode }, { data: stickersCode }] : []),
      {
        to: postcards,
        data: encodeFunctionData({ abi: postcardsAbi, functionName: 'mint', args: [owner] }),
      },
      {
        to: stickers,
        data: encodeFunctionData({
          abi: stickersAbi,
          functionName: 'mint',
          args: [owner, BigInt(sticker), COPIES],
        }),
      },
    ])
  }

  return {
    /** One after the other: the maker's transactions are numbered. */
    give(owner: Hex, seed: number) {
      const sticker = STICKERS[seed % STICKERS.length] as number
      const given = last.then(() => give(owner, sticker))
      last = given.catch(() => undefined)
      return given
    },

    async heldBy(owner: Hex) {
      if (!(await isThere())) return { cards: [], stickers: [] }
      const [cards, copies] = await Promise.all([
        reader.readContract({
          address: postcards,
          abi: postcardsAbi,
          functionName: 'tokensOf',
          args: [owner],
        }),
        Promise.all(
          STICKERS.map(async (id) => ({
            id,
            balance: await reader.readContract({
              address: stickers,
              abi: stickersAbi,
              functionName: 'balanceOf',
              args: [owner, BigInt(id)],
            }),
          })),
        ),
      ])
      return { cards: cards.map(Number), stickers: copies.filter(({ balance }) => balance > 0n) }
    },
  }
}
