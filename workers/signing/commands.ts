import { normalAddress } from '../../src/chains/tokenKeys'
import { decimalText } from '../../src/format/amounts'
import { familyOf } from '../chains/families'
import type { Job, Payment } from '../chains/job'
import { isNativeCoin } from '../chains/nativeCoin'
import type { Commands, Run } from '../host'
import { type Nodes, nodes as pageNodes } from '../nodes'
import { findUnsent, updateRecord } from '../payments'
import type { Signer } from '../signer'
import { orderOf, type SendArgs, type WalletArgs, walletIdOf } from './args'
import { authenticateOwner } from './authenticateOwner'
import { withCheck } from './enforceTerms'
import { evmCommands } from './evmCommands'
import { asTxHash, createPay, type Signing, sendOn } from './pay'
import { solanaCommands } from './solanaCommands'
import { suiCommands } from './suiCommands'
import { tronCommands } from './tronCommands'

type Environment = {
  /** Shown in the biometric prompt. */
  reason?: string
  nodes?: Nodes
  /** Loads the remote parts of a wallet's keys without decrypting them. */
  fetchKeys?(walletId: number): Promise<unknown>
}

type SeenPayment = { userId: number; hash: string; outcome?: 'confirmed' | 'failed' }

const OUTCOME_STATES = {
  confirmed: { told: true, confirmationSeen: true },
  failed: { state: 'refused', confirmationSeen: undefined },
} as const

/** Returns all signing commands. The two key pages only differ in their signer. */
export function signingCommands(
  signerFor: (args: WalletArgs) => Promise<Signer>,
  {
    reason = '确认操作,请验证指纹或人脸',
    nodes = pageNodes,
    fetchKeys = async () => {},
  }: Environment = {},
) {
  /** Asks the user to confirm before it loads any keys. */
  async function open(args: WalletArgs, run: Run): Promise<Signer> {
    fetchKeys(Number(walletIdOf(args))).catch(() => {}) // the signer tries again
    if (!run.isConfirmed) await authenticateOwner(reason)
    run.ensureInTime()
    // Refuse to sign after the app has stopped waiting.
    return withCheck(await signerFor(args), run.ensureInTime)
  }

  async function openOn(node: string, args: WalletArgs, run: Run): Promise<Job> {
    const { ensureInTime } = run
    return { node, userId: args.userId, signer: await open(args, run), ensureInTime }
  }

  const pay = createPay(openOn)
  const signing: Signing = { nodes, open, openOn, pay }

  return {
    /** Called while the user reads the sheet, to load what the signature needs. */
    async getReady({ chain, walletId }: { chain: string; walletId: number }) {
      await Promise.all([fetchKeys(walletId), familyOf(chain).code()])
    },

    async send(args: SendArgs, run: Run) {
      const chain = args.chain.toUpperCase()
      const payment: Payment = {
        to: args.to,
        amount: args.amount,
        tokenAddress: args.tokenAddress || undefined,
        decimals: args.decimals,
        from: args.fromAddress,
      }
      const family = familyOf(chain)
      const send = async (job: Job) => {
        if (!args.tokenAddress && !(await isNativeCoin(chain, args.token))) {
          throw new Error('缺少代币合约地址')
        }
        return (await family.code()).pay(job, payment, chain)
      }
      // The app can describe the same payment in different ways, so use only the essential parts.
      const parts = [args.tokenAddress, args.to, args.fromAddress].map(normalAddress)
      const { to, amount, tokenAddress } = payment
      const order = {
        name: args.order ?? orderOf(args, chain, ...parts, decimalText(amount) ?? ''),
        isOnce: Boolean(args.order),
        about: { walletId: walletIdOf(args), symbol: args.token, to, amount, tokenAddress },
      }
      return pay(family.node(nodes, chain), args, run, asTxHash, send, order)
    },

    /**
     * Called when the app has shown the payment to its user, and again with its outcome. After a failure,
     * the same order means the same payment.
     */
    async paymentSeen({ userId, hash, outcome }: SeenPayment) {
      await updateRecord(userId, hash, outcome ? OUTCOME_STATES[outcome] : { told: true })
    },

    /** Sends a payment that was signed offline, after a restart of the app. */
    async sendOn({ userId, hash }: { userId: number; hash: string }) {
      const payment = await findUnsent(userId, hash)
      if (payment) await sendOn(familyOf(payment.chain).node(nodes, payment.chain), userId, payment)
    },

    async personalSign(
      args: WalletArgs & { chain: string; message: string; isHex?: boolean },
      run: Run,
    ) {
      const signer = await open(args, run)
      if (args.chain.toUpperCase() === 'TRX') {
        const { signTronMessage } = await import('../chains/tron')
        return { signature: await signTronMessage(signer, args.message, args.isHex) }
      }
      const { signEvmMessage } = await import('../chains/evmMessages')
      return { signature: await signEvmMessage(signer, args.message) }
    },

    async tokenDecimals({ chain, token }: { chain: string; token: string }) {
      const { code, node } = familyOf(chain)
      return { decimals: await (await code()).decimalsOf(node(nodes, chain), token) }
    },

    async btcSignMessage(args: WalletArgs & { message: string; address?: string }, run: Run) {
      const signer = await open(args, run)
      const { signBitcoinMessage } = await import('../chains/bitcoin')
      return { signature: await signBitcoinMessage(signer, args.message, args.address) }
    },

    ...evmCommands(signing),
    ...solanaCommands(signing),
    ...suiCommands(signing),
    ...tronCommands(signing),
  } satisfies Commands
}
