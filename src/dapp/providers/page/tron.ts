import { openPlainChannel } from './channel'
import { expose } from './expose'

export function tron(address: string) {
  const post = openPlainChannel('trx', 't', '__vxTrxResolve')

  const provider = {
    ready: true,
    isVexley: true,
    defaultAddress: { base58: address, hex: false, name: false },
    trx: {
      sign: async (transaction: unknown) =>
        (await post<{ signedTx: unknown }>('sign', { transaction })).signedTx,
      signMessageV2: async (message: unknown) =>
        (await post<{ signature: string }>('signMessage', { message: String(message) })).signature,
      async sendRawTransaction(signedTx: unknown) {
        const { txid } = await post<{ txid: string }>('broadcast', { signedTx })
        return { result: true, txid, transaction: signedTx }
      },
      getAccount: async () => ({ address }),
    },
    isConnected: () => true,
    async request({ method }: { method: string }) {
      if (method === 'tron_requestAccounts' || method === 'eth_requestAccounts') {
        return { code: 200, message: 'ok', data: [address] }
      }
      throw new Error(`unsupported tron method ${method}`)
    },
  }

  expose('tronWeb', provider)
  Object.assign(window, {
    tronLink: { ready: true, tronWeb: provider, request: provider.request },
  })

  // Pages wait for either of these.
  setTimeout(() => {
    window.dispatchEvent(new Event('tronLink#initialized'))
    const tell = (action: string, data: object) =>
      window.postMessage({ isTronLink: true, message: { action, data } }, '*')
    tell('accountsChanged', { address })
    tell('tabReply', { isAuthorized: true, address })
  })
}
