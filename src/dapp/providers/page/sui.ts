import { openAccount } from './account'
import { isBytes, messageToBase64, toBase64 } from './bytes'
import { openPlainChannel } from './channel'
import { expose } from './expose'
import { register, standardWallet } from './walletStandard'

type Executed = Record<'digest' | 'bytes' | 'signature' | 'effects', string>
type Signed = { transactionBlockBytes: string; signature: string }

/** Pages hand over bytes, their library's object, or text that is ready to go. */
async function transactionText(transaction: unknown): Promise<string> {
  if (isBytes(transaction)) return toBase64(transaction)
  if (typeof transaction === 'string') return transaction
  const { toJSON } = (transaction ?? {}) as { toJSON?: () => unknown }
  if (typeof toJSON !== 'function') return ''
  return messageToBase64(await toJSON.call(transaction))
}

export function sui() {
  const post = openPlainChannel('sui', 'u', '__vxSuiResolve')
  const sign = async (transaction: unknown) =>
    post<Signed>('sui_signTransaction', { transaction: await transactionText(transaction) })

  const signAndExecute = async (transaction: unknown) =>
    post<Executed>('sui_signAndExecuteTransactionBlock', {
      transaction: await transactionText(transaction),
    })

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
        async signTransaction({ transaction }: { transaction: unknown }) {
          const { transactionBlockBytes, signature } = await sign(transaction)
          return { bytes: transactionBlockBytes, signature }
        },
      },
      'sui:signTransactionBlock': {
        version: '1.0.0',
        async signTransactionBlock({ transactionBlock }: { transactionBlock: unknown }) {
          const { transactionBlockBytes, signature } = await sign(transactionBlock)
          return { transactionBlockBytes, signature }
        },
      },
      // What pages prefer where it exists.
      'sui:signAndExecuteTransaction': {
        version: '2.0.0',
        async signAndExecuteTransaction({ transaction }: { transaction: unknown }) {
          const { digest, bytes, signature, effects } = await signAndExecute(transaction)
          return { digest, bytes, signature, effects }
        },
      },
      'sui:signAndExecuteTransactionBlock': {
        version: '1.0.0',
        async signAndExecuteTransactionBlock({ transactionBlock }: { transactionBlock: unknown }) {
          const { digest } = await signAndExecute(transactionBlock)
          return { digest }
        },
      },
      'sui:signPersonalMessage': {
        version: '1.0.0',
        async signPersonalMessage({ message }: { message: unknown }) {
          const { bytes, signature } = await post<{ bytes: string; signature: string }>(
            'sui_signPersonalMessage',
            { message: messageToBase64(message) },
          )
          return { bytes, signature }
        },
      },
    },
  )
  expose('suiWallet', wallet)
  register(wallet)
}
