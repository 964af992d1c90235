import type { Holding, Movement, Service } from '../context'
import { inWhole } from '../trade/exchange/margin'
import { usdc, vaultAddress } from '../trade/exchange/vault'
import { comparable } from '../wallet/base'

const coin = { chain: 'ARBITRUM', symbol: 'USDC', tokenAddress: usdc }

/**
 * Returns the money on the futures exchange as if it were in the wallet, so that deposits don't look like
 * losses. `results` reads the profits and losses there.
 */
export function perpsMoney({ db, exchange }: Service, addresses: readonly string[]) {
  const usd = addresses.reduce((sum, address) => sum + exchange.heldUsd(address), 0)
  const holding: Holding = { ...coin, decimals: 6, amount: String(usd) }
  const results = () =>
    addresses.flatMap((address) =>
      db.rows<{ units: number; at: number }>`select pnl - fee as units, at from exchange_fills
        where address = ${address.toLowerCase()}`.map(
        ({ units, at }): Movement => ({
          ...coin,
          hash: '',
          from: '',
          to: address,
          amount: String(inWhole(units)),
          at,
          status: 'confirmed',
        }),
      ),
    )
  return { usd, holding, results, vault: comparable(vaultAddress) }
}
