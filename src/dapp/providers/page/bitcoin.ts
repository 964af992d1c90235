import { openPlainChannel } from './channel'
import { expose } from './expose'

/** `address` is the taproot address. */
export function bitcoin(address: string) {
  const post = openPlainChannel('btc', 'b', '__vxBtcResolve')

  expose('__VX_BTC__', {
    isVexley: true,
    address,
    getAddress: async () => address,
    /** A BIP-322 simple signature. */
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
