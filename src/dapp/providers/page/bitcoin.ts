/*
 * Gives the page a Bitcoin global whose methods send requests over the 'btc' channel and unwrap
 * the single field that the caller needs.
 */
import { openAccount } from './account'
import { openChannel } from './channel'
import { expose } from './expose'

/** Injects the Bitcoin provider, which uses the wallet's Taproot address. */
export function bitcoin() {
  const post = openChannel('btc')
  const account = openAccount('btc', post)

  expose('__VX_BTC__', {
    isVexley: true,
    // A getter, because connect() can fill in the address later. A plain property would keep the
    // value from page load.
    get address() {
      return account.address
    },
    getAddress: () => account.connect(),
    /** Returns a BIP-322 simple signature. */
    signMessage: async (message: unknown) =>
      (await post<{ signature: string }>('btcSignMessage', { message: String(message) })).signature,
    sendBitcoin: async (toAddress: unknown, satoshis: number) =>
      (
        await post<{ txid: string }>('btcSend', {
          toAddress: String(toAddress),
          satoshis: Math.round(satoshis),
        })
      ).txid,
  })
}
