/*
 * Puts a TronWeb-like provider on the page as `tronWeb` and again inside `tronLink`, with the same
 * `request` method. Signing and broadcasting go over the `trx` channel, while the address is read
 * from the shared account whenever it is needed. Once the globals exist, an event tells waiting
 * sites, and messages announce the account as soon as there is an address.
 */
import { openAccount } from './account'
import { openChannel } from './channel'
import { expose } from './expose'

/** Sites recognize the main network by the end of this hash. */
const FIRST_BLOCK = '00000000000000001ebf88508a03865c71d452e25f4d51194196a1d22b6653dc'

export function tron() {
  const post = openChannel('trx')
  const account = openAccount('trx', post)

  /** Signs a transaction, or a message in hexadecimal digits, which is the older format. */
  async function sign(input: unknown) {
    // Anything but a string counts as a transaction. The caller gets the whole signed transaction
    // back, whereas a message yields just its signature.
    if (typeof input !== 'string') {
      return (await post<{ signedTx: unknown }>('sign', { transaction: input })).signedTx
    }
    const message = { message: input, isHex: true }
    return (await post<{ signature: string }>('signMessage', message)).signature
  }

  const provider = {
    ready: true,
    isVexley: true,
    // A getter, so that a site holding this provider sees the address once the account is
    // connected. Without an address, `base58` is `false` rather than an empty text.
    get defaultAddress() {
      return { base58: account.address || false, hex: false, name: false }
    },
    trx: {
      sign,
      signMessage: sign,
      // Sends no `isHex`, so the text isn't marked as hexadecimal digits as it is in `sign`.
      signMessageV2: async (message: unknown) =>
        (await post<{ signature: string }>('signMessage', { message: String(message) })).signature,
      async sendRawTransaction(signedTx: unknown) {
        const { txid } = await post<{ txid: string }>('broadcast', { signedTx })
        return { result: true, txid, transaction: signedTx }
      },
      getAccount: async () => ({ address: account.address }),
      async getBlockByNumber(number: number) {
        // Block 0 can be answered from the constant. Other numbers throw without a message to the
        // app.
        if (number !== 0) throw new Error('unsupported: ask a node')
        return { blockID: FIRST_BLOCK }
      },
    },
    isConnected: () => true,
    async request({ method }: { method: string }) {
      if (method === 'tron_requestAccounts' || method === 'eth_requestAccounts') {
        // Has to finish before the announcement, which reads the address from the account. If
        // connecting fails, the site gets the error and nothing is announced.
        const address = await account.connect()
        announceAccount()
        return { code: 200, message: 'ok', data: [address] }
      }
      throw new Error(`unsupported tron method ${method}`)
    },
  }

  expose('tronWeb', provider)
  Object.assign(window, {
    tronLink: { ready: true, tronWeb: provider, request: provider.request },
  })

  function announceAccount() {
    const { address } = account
    const postToPage = (action: string, data: object) =>
      window.postMessage({ isTronLink: true, message: { action, data } }, location.origin)
    postToPage('accountsChanged', { address })
    postToPage('tabReply', { isAuthorized: true, address })
  }

  // Sites wait for one of these events.
  setTimeout(() => {
    window.dispatchEvent(new Event('tronLink#initialized'))
    if (account.address) announceAccount()
  })
}
