/*
 * Mints the gift NFTs on the local Polygon chain and reads what an address holds. Both contracts
 * are deployed by the maker account together with the first gift, not at the start. Their
 * addresses are computed beforehand from the maker's nonces 0 and 1, so the deployments must be
 * its first two transactions, postcards before stickers. Gifts run one after another, while reads
 * do not wait for them.
 */
import { encodeFunctionData, type Hex } from 'viem'
import type { Service } from '../../context'
import { evmWriter } from '../evmContract'
import { postcardsAbi, postcardsCode, stickersAbi, stickersCode } from './contracts'
import { maker, postcards, stickers } from './pieces'

export const CHAIN = 'POLYGON'
const STICKERS = [1, 2, 3, 4, 5]
const COPIES = 3n

/** Two collections on a local chain, created by ordinary transactions. */
export function evmCollections(service: Service) {
  const client = evmWriter(service, CHAIN, maker)
  let last: Promise<unknown> = Promise.resolve()

  // Stickers are deployed second, so code at their address means that the postcards had their turn
  // before.
  const isThere = async () => (await client.getCode({ address: stickers })) !== undefined

  async function give(owner: Hex, sticker: number) {
    const isNew = !(await isThere())
    if (isNew) await service.chains.fund({ chain: CHAIN, address: maker.address, amount: '1000' })
    const card = { abi: postcardsAbi, functionName: 'mint', args: [owner] } as const
    const copies = [owner, BigInt(sticker), COPIES] as const
    const calls: { to?: Hex; data: Hex }[] = [
      ...(isNew ? [{ data: postcardsCode }, { data: stickersCode }] : []),
      { to: postcards, data: encodeFunctionData(card) },
      {
        to: stickers,
        data: encodeFunctionData({ abi: stickersAbi, functionName: 'mint', args: copies }),
      },
    ]
    let nonce = await client.getTransactionCount({ address: maker.address, blockTag: 'pending' })
    let hash: Hex = '0x'
    for (const call of calls) {
      // The gas is given because an estimate would fail for a mint whose contract is not mined
      // yet.
      hash = await client.sendTransaction({ ...call, nonce, gas: 2_000_000n, chain: null })
      nonce += 1
    }
    // Nonces are mined in order, so the last receipt comes after the other transactions.
    const { status } = await client.waitForTransactionReceipt({ hash, timeout: 20_000 })
    if (status !== 'success') throw new Error('Could not create an NFT')
  }

  return {
    /** Serialized, because the transactions need consecutive nonces. */
    give(owner: Hex, seed: number) {
      // Seed 7 gets sticker 3: 7 % 5 is 2, and index 2 holds 3.
      const sticker = STICKERS[seed % STICKERS.length] as number
      const transfer = last.then(() => give(owner, sticker))
      // The queue continues after a failed gift, while the caller still gets the error through
      // transfer.
      last = transfer.catch(() => undefined)
      return transfer
    },

    async heldBy(owner: Hex) {
      // Before the first gift there is no contract, and viem throws when a call returns no data.
      if (!(await isThere())) return { cards: [], stickers: [] }
      const [cards, copies] = await Promise.all([
        client.readContract({
          address: postcards,
          abi: postcardsAbi,
          functionName: 'tokensOf',
          args: [owner],
        }),
        Promise.all(
          STICKERS.map(async (id) => ({
            id,
            balance: await client.readContract({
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
