/*
 * Serves NFTs to the app: a list read from the local chain, and pictures drawn on request. The
 * list route first makes sure that the wallet got its gift, then reads what the owner holds now,
 * so transferred pieces disappear. A database row per wallet remembers finished gifts, and a map
 * of running ones lets simultaneous requests wait for the same gift. The entries link to the
 * picture route, whose file names carry the kind and the token number.
 */
import type { Hex } from 'viem'
import type { Service, StoredWallet } from '../../context'
import type { DevSettings } from '../../dev/settings'
import { ServiceError } from '../../errors'
import { text } from '../../fields'
import { takes } from '../../requests'
import { askedWallet, BASE, ofWallet } from '../base'
import { postcardArt, stickerArt } from './art'
import { CHAIN, evmCollections } from './evmCollections'
import { PIECES, postcards, stickers } from './pieces'

const PICTURES = { postcard: postcardArt, sticker: stickerArt }

/** Lists a wallet's NFTs. The first request gives it two. */
export function collectibles(service: Service, settings: DevSettings) {
  const { app, db, origin } = service
  db.exec('create table if not exists collectible_gifts (wallet_id integer primary key)')
  const collections = evmCollections(service)
  const giving = new Map<number, Promise<void>>()

  async function giveFirst({ id }: StoredWallet, owner: Hex) {
    // Nothing is recorded here, so the wallet still gets its gift once the setting is off.
    if (settings.get('emptyWallets')) return
    if (db.row`select 1 from collectible_gifts where wallet_id = ${id}`) return
    await collections.give(owner, id)
    // Written only after the gift succeeded. A failed one leaves no row, and the next request
    // tries again.
    db.run`insert into collectible_gifts values (${id})`
  }

  app.get(`${BASE}/nft/list`, takes({ query: ofWallet }), async (request) => {
    const wallet = askedWallet(service, request)
    const owner = wallet?.addresses.EVM?.toLowerCase() as Hex | undefined
    if (!wallet || !owner) return { list: [] }
    // No await may stand between this lookup and the set below. Otherwise two requests could both
    // start a gift before the row exists.
    const gift = giving.get(wallet.id) ?? giveFirst(wallet, owner)
    giving.set(wallet.id, gift)
    await gift.finally(() => giving.delete(wallet.id))

    const held = await collections.heldBy(owner)
    const item = { chain: CHAIN, family: 'EVM', transferable: true }
    const pictureOf = (kind: keyof typeof PICTURES, id: number) =>
      `${origin}/collectibles/${kind}-${id}.svg`
    return {
      list: [
        ...held.cards.map((id) => ({
          ...item,
          contract: postcards,
          tokenId: String(id),
          name: `${PIECES[postcards]} #${id}`,
          image: pictureOf('postcard', id),
          collection: 'Postcards',
          tokenType: 'ERC721',
          description: 'A view from somewhere on this machine. There is only one of it.',
          balance: '1',
        })),
        ...held.stickers.map(({ id, balance }) => ({
          ...item,
          contract: stickers,
          tokenId: String(id),
          name: `${PIECES[stickers]} #${id}`,
          image: pictureOf('sticker', id),
          collection: 'Stickers',
          tokenType: 'ERC1155',
          description: 'A sticker with many copies.',
          balance: String(balance),
        })),
      ],
    }
  })

  app.get('/collectibles/:file', takes({ params: { file: text() } }), ({ params }, reply) => {
    // Other names leave kind undefined through the empty array and end in the 404. The name
    // postcard-12.svg gives postcard and 12.
    const [, kind, id] = /^(postcard|sticker)-(\d{1,9})\.svg$/.exec(params.file) ?? []
    if (!kind) throw new ServiceError(404, '图片不存在', 'NO_PICTURE')
    // Can be cached for a day, 86,400 seconds, since a picture depends only on its name.
    return reply
      .headers({ 'cache-control': 'public, max-age=86400', 'x-content-type-options': 'nosniff' })
      .type('image/svg+xml; charset=utf-8')
      .send(PICTURES[kind as keyof typeof PICTURES](Number(id)))
  })
}
