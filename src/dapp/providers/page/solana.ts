/*
 * Offers the Solana wallet to the page in two ways: as a provider object under window.solana and
 * window.phantom, and as a Wallet Standard wallet. Both share one account and one channel, so a
 * connection made through either gives the other its address. The provider works with the site's
 * own transaction objects and writes signatures back into them, while the standard features take
 * and return plain bytes. Several inputs are handled strictly in sequence.
 */
import type { AiIntent } from '../../protocol'
import { openAccount } from './account'
import { fromBase58, fromBase64, isBytes, messageToBase64, toBase64 } from './bytes'
import { openChannel } from './channel'
import { expose } from './expose'
import { createListeners, type Listener } from './listeners'
import { register, standardWallet } from './walletStandard'

/** A transaction object of the site's Solana library. */
type PageTransaction = {
  serialize?(options: object): Uint8Array
  serializeMessage?(): Uint8Array
  /**
   * Depending on the library, a slot is the bare signature or an object whose signature is null
   * until signed.
   */
  signatures?: (Uint8Array | { signature: Uint8Array | null })[]
  __vxIntent?: AiIntent
  /**
   * The signed transaction in Base64, as the app returned it.
   */
  __vxSigned?: string
}

/**
 * Tries the full transaction first, then only its message. The options matter because signatures
 * are still missing at this point, and a library may otherwise refuse to serialize.
 */
const bytesOf = (transaction: PageTransaction) =>
  transaction.serialize?.({ requireAllSignatures: false, verifySignatures: false }) ??
  transaction.serializeMessage?.() ??
  new Uint8Array()

/** Adds the signatures to the site's own object, in the format of its library. */
function addSignatures({ signatures }: PageTransaction, signed: Uint8Array) {
  if (!Array.isArray(signatures)) return
  signatures.forEach((slot, index) => {
    // The signed bytes start with a one-byte count, followed by 64 bytes for each signature. Slot
    // 0 is bytes 1 to 64, and slot 1 is bytes 65 to 128.
    const signature = signed.slice(1 + 64 * index, 65 + 64 * index)
    // A bare slot is replaced as a whole. An object is only updated, which keeps its other fields,
    // and all zeros mean that this signer hasn't signed yet.
    if (isBytes(slot)) signatures[index] = signature
    else if (signature.some((byte) => byte !== 0)) slot.signature = signature
  })
}

/** Returns an object with the methods of the usual `PublicKey` class. */
function publicKeyOf(address: string) {
  const bytes = fromBase58(address)
  return {
    toString: () => address,
    toBase58: () => address,
    toBuffer: () => bytes,
    toBytes: () => bytes,
    // Compares the Base58 text, so it also works with key objects of the site's own library.
    equals: (other: unknown) => String(other) === address,
  }
}

export function solana() {
  const post = openChannel('sol')
  const account = openAccount('sol', post)
  const listeners = createListeners()

  const signMessage = (message: unknown) =>
    post<{ signature: string }>('sol_signMessage', { message: messageToBase64(message) })
  /**
   * With `isTaken`, the site uses the whole signed transaction, so the wallet may append balance
   * checks.
   */
  const sign = (transaction: Uint8Array, isTaken: boolean, intent?: AiIntent) =>
    post<{ signedTransaction: string }>(
      'sol_signTransaction',
      { transaction: toBase64(transaction), send: false, isTaken },
      intent,
    )
  // The app also sends the transaction, so the answer is its hash and not the signed bytes.
  const signAndSend = (transaction: Uint8Array, intent?: AiIntent) =>
    post<{ txHash: string }>(
      'sol_signTransaction',
      { transaction: toBase64(transaction), send: true },
      intent,
    )

  const provider = {
    isPhantom: true,
    isVexley: true,
    isConnected: Boolean(account.address),
    publicKey: account.address ? publicKeyOf(account.address) : null,
    // With onlyIfTrusted, the user isn't asked, and a site that isn't connected gets an exception.
    // Each success updates the provider's fields before listeners run, so they already see the new
    // key.
    async connect({ onlyIfTrusted = false } = {}) {
      const address = await account.connect(onlyIfTrusted)
      if (!address) throw new Error('not connected')
      const publicKey = publicKeyOf(address)
      Object.assign(provider, { publicKey, isConnected: true })
      listeners.emit('connect', publicKey)
      return { publicKey }
    },
    // Resets only what the provider shows. The account keeps its address, so a later connect()
    // returns it without a request.
    async disconnect() {
      Object.assign(provider, { publicKey: null, isConnected: false })
      listeners.emit('disconnect', undefined)
    },
    // The listener functions can be passed on unbound because they use a closure and not `this`.
    on: (event: string, listener: Listener) => listeners.add(event, listener),
    off: listeners.remove,
    removeListener: listeners.remove,
    async signMessage(message: unknown) {
      const { signature } = await signMessage(message)
      return { signature: fromBase64(signature), publicKey: provider.publicKey }
    },
    async signTransaction(transaction: PageTransaction) {
      // Passes false for isTaken because only signatures are copied back. If the app changed the
      // transaction, they wouldn't match the site's unchanged object.
      const { signedTransaction } = await sign(bytesOf(transaction), false, transaction.__vxIntent)
      transaction.__vxSigned = signedTransaction
      addSignatures(transaction, fromBase64(signedTransaction))
      return transaction
    },
    async signAllTransactions(transactions: PageTransaction[]) {
      // signTransaction can be passed without its provider because it doesn't use `this`.
      return signInSequence(transactions, provider.signTransaction)
    },
    async signAndSendTransaction(transaction: PageTransaction) {
      const { txHash } = await signAndSend(bytesOf(transaction), transaction.__vxIntent)
      return { signature: txHash }
    },
    // Covers just these two methods. Transactions have to go through the provider's own functions.
    async request({ method, params }: { method: string; params?: { message?: unknown } }) {
      if (method === 'connect') return provider.connect()
      if (method === 'signMessage') return provider.signMessage(params?.message)
      throw new Error(`unsupported sol method ${method}`)
    },
  }

  expose('solana', provider)
  Object.assign(window, { phantom: { solana: provider } })
  // Deferred so that the page can add listeners first. Nothing is emitted if the site wasn't
  // already connected.
  setTimeout(() => provider.publicKey && listeners.emit('connect', provider.publicKey))

  type Transaction = { transaction: Uint8Array }
  type Message = { message: Uint8Array }
  // Shared by both transaction features: legacy transactions and version 0.
  const transactions = { version: '1.0.0', supportedTransactionVersions: ['legacy', 0] }
  register(
    standardWallet(
      account,
      {
        publicKeyOf: fromBase58,
        chains: ['solana:mainnet'],
        features: ['solana:signAndSendTransaction', 'solana:signTransaction', 'solana:signMessage'],
      },
      ['solana:mainnet', 'solana:devnet', 'solana:testnet'],
      {
        'solana:signAndSendTransaction': {
          ...transactions,
          // The standard expects signature bytes, so the Base58 hash is decoded. The provider's
          // method above returns the text instead.
          signAndSendTransaction: (...inputs: Transaction[]) =>
            signInSequence(inputs, async ({ transaction }) => ({
              signature: fromBase58((await signAndSend(transaction)).txHash),
            })),
        },
        'solana:signTransaction': {
          ...transactions,
          signTransaction: (...inputs: Transaction[]) =>
            signInSequence(inputs, async ({ transaction }) => {
              // No checks with several transactions, because the first one changes the balances for the
              // others.
              const { signedTransaction } = await sign(transaction, inputs.length === 1)
              return { signedTransaction: fromBase64(signedTransaction) }
            }),
        },
        'solana:signMessage': {
          version: '1.0.0',
          signMessage: (...inputs: Message[]) =>
            signInSequence(inputs, async ({ message }) => ({
              signedMessage: message,
              signature: fromBase64((await signMessage(message)).signature),
            })),
        },
      },
    ),
  )
}

/** Signs one after the other, because the app rejects simultaneous requests. */
async function signInSequence<Input, Output>(
  inputs: Input[],
  sign: (input: Input) => Promise<Output>,
) {
  const outputs: Output[] = []
  // The await inside the loop keeps the requests apart, and outputs follow the order of inputs. If
  // the second of three fails, the third is never requested and the caller gets only the error,
  // although the first may already be sent.
  for (const input of inputs) outputs.push(await sign(input))
  return outputs
}
