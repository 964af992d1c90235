/*
 * Builds the page's Sui wallet and offers it both as the global `suiWallet` and through Wallet
 * Standard registration. The newer and older transaction features share `sign` and `execute`,
 * which turn the transaction into text and post it to the app over one channel. `standardWallet`
 * wraps the feature methods with its account and network checks, so it has to run before the
 * wallet is exposed or registered.
 */
import { openAccount } from './account'
import { isBytes, messageToBase64, toBase64 } from './bytes'
import { openChannel } from './channel'
import { expose } from './expose'
import { register, standardWallet } from './walletStandard'

type Signed = { transactionBlockBytes: string; signature: string }
type Input = { transaction: unknown }
type OldInput = { transactionBlock: unknown }

/** Accepts bytes, an object of the Sui library, or serialized text. */
async function transactionText(transaction: unknown): Promise<string> {
  if (isBytes(transaction)) return toBase64(transaction)
  if (typeof transaction === 'string') return transaction
  // The `?? {}` lets null and undefined be destructured without throwing. They have no `toJSON`
  // and take the next return.
  const { toJSON } = (transaction ?? {}) as { toJSON?: () => unknown }
  if (typeof toJSON !== 'function') return ''
  // Destructuring detached `toJSON`, so the transaction is passed back in as `this`. The method
  // may return a promise or a plain value, and `await` handles both. For example, the text `{}`
  // goes out as the Base64 text `e30=`.
  return messageToBase64(await toJSON.call(transaction))
}

export function sui() {
  const post = openChannel('sui')
  const sign = async (transaction: unknown) =>
    post<Signed>('sui_signTransaction', { transaction: await transactionText(transaction) })
  const execute = async (transaction: unknown) =>
    post('sui_signAndExecuteTransactionBlock', { transaction: await transactionText(transaction) })

  const wallet = standardWallet(
    openAccount('sui', post),
    {
      publicKeyOf: () => new Uint8Array(),
      chains: ['sui:mainnet'],
      features: [
        'sui:signTransaction',
        'sui:signTransactionBlock',
        'sui:signAndExecuteTransaction',
        'sui:signAndExecuteTransactionBlock',
        'sui:signPersonalMessage',
      ],
    },
    ['sui:mainnet'],
    {
      'sui:signTransaction': {
        version: '2.0.0',
        async signTransaction({ transaction }: Input) {
          // The app's answer calls the bytes `transactionBlockBytes`, but this newer feature
          // returns them as `bytes`. The older feature below passes the answer on unchanged.
          const { transactionBlockBytes, signature } = await sign(transaction)
          return { bytes: transactionBlockBytes, signature }
        },
      },
      'sui:signTransactionBlock': {
        version: '1.0.0',
        signTransactionBlock: ({ transactionBlock }: OldInput) => sign(transactionBlock),
      },
      // Sites prefer this method to the older one below.
      'sui:signAndExecuteTransaction': {
        version: '2.0.0',
        signAndExecuteTransaction: ({ transaction }: Input) => execute(transaction),
      },
      'sui:signAndExecuteTransactionBlock': {
        version: '1.0.0',
        signAndExecuteTransactionBlock: ({ transactionBlock }: OldInput) =>
          execute(transactionBlock),
      },
      'sui:signPersonalMessage': {
        version: '1.0.0',
        signPersonalMessage: ({ message }: { message: unknown }) =>
          post('sui_signPersonalMessage', { message: messageToBase64(message) }),
      },
    },
  )
  expose('suiWallet', wallet)
  register(wallet)
}
