/*
 * Derives from a token's key and symbol what there is to load, then returns the current answers of
 * both loads. The price needs an entry in CG_ID; the resources need TRX and an address in the
 * wallet.
 */
import type { WalletRecord } from '../../account/sessionState'
import { Market } from '../../api/wallet'
import { CG_ID } from '../../chains/catalogue'
import { answerOf, useLoad } from '../../ui/useLoad'
import { fetchTronResources } from '../balances/tronResources'
import type { HoldingGroup } from './holdingGroups'

/** What the detail view tells beside the balances. */
export function useTokenFacts(token: Pick<HoldingGroup, 'key' | 'symbol'>, wallet: WalletRecord) {
  const { key, symbol } = token
  // Guards both lookups below: a group whose key differs from its symbol gets neither price nor
  // resources, even if the symbol is "TRX".
  const isVerified = key === symbol
  const name = symbol.toUpperCase()
  const coinId = isVerified && Object.hasOwn(CG_ID, name) ? CG_ID[name] : undefined
  const tronAddress = isVerified && name === 'TRX' ? wallet.addresses?.TRX : undefined

  const price = useLoad(
    coinId ?? null,
    async () => (await Market.prices([coinId ?? '']))[coinId ?? ''],
  )
  const resources = useLoad(tronAddress ?? null, () => fetchTronResources(tronAddress ?? ''))

  return {
    /** Whether there is a price to wait for. */
    hasPrice: coinId !== undefined,
    price: answerOf(price.load),
    resources: answerOf(resources.load),
  }
}
