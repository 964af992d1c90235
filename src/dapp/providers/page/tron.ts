import { openAccount } from './account'
import { openChannel } from './channel'
import { expose } from './expose'

/** By its end sites tell the main network from the test ones. */
const FIRST_BLOCK = '00000000000000001ebf88508a03865c71d452e25f4d51194196a1d22b6653dc'

export function tron() {
  const post = openChannel('trx')
  const account = openAccount('trx', post)

  /** The older way to sign a message takes its bytes in hexadecimal. */
  async function sign(given: unknown) {
    if (typeof given !== 'string') {
      return (await post<{ signedTx: unknown }>('sign', { transaction: given })).signedTx
    }
    const message = { message: given, isHex: true }
    return (await post<{ signature: string }>('signMessage', message)).signature
  }

  const provider = {
    ready: true,
    isVexley: true,
    get defaultAddress() {
      return { base58: account.address || false, hex: false, name: false }
    },
    trx: {
      sign,
      signMessage: sign,
      signMessageV2: async (message: unknown) =>
        (await post<{ signature: string }>('signMessage', { message: String(message) })).signature,
      async sendRawTransaction(signedTx: unknown) {
        const { txid } = await post<{ txid: string }>('broadcast', { signedTx })
        return { result: true, txid, transaction: signedTx }
      },
      getAccount: async () => ({ address: account.address }),
      async getBlockByNumber(number: number) {
        if (number !== 0) throw new Error('unsupported: ask a node')
        return { blockID: FIRST_BLOCK }
      },
    },
    isConnected: () => true,
    async request({ method }: { method: string }) {
      if (method === 'tron_requestAccounts' || method === 'eth_requestAccounts') {
        const address = await account.connect()
        tellAccount()
        return { code: 200, message: 'ok', data: [address] }
      }
      throw new Error(`unsupported tron method ${method}`)
    },
  }

  expose('tronWeb', provider)
  Object.assign(window, {
    tronLink: { ready: true, tronWeb: provider, request: provider.request },
  })

  function tellAccount() {
    const { address } = account
    const tell = (action: string, data: object) =>
      window.postMessage({ isTronLink: true, message: { action, data } }, location.origin)
    tell('accountsChanged', { address })
    tell('tabReply', { isAuthorized: true, address })
  }

  // Pages wait for either of these.
  setTimeout(() => {
    window.dispatchEvent(new Event('tronLink#initialized'))
    if (account.address) tellAccount()
  })
}
