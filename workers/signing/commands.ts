import { normalAddress } from '../../src/chains/tokenKeys'
import { decimalText } from '../../src/format/amounts'
import type { Call as EvmCall } from '../chains/evm'
import type { Foreseen } from '../chains/foreseen'
import type { Job, Payment } from '../chains/job'
import { isNativeCoin } from '../chains/nativeCoin'
import type { Bridge } from '../chains/solanaSwap'
import { isAgreed, notAgreed, type Terms } from '../chains/terms'
import type { TronCall, TronTransaction } from '../chains/tron'
import type { Commands, Run } from '../host'
import { type Nodes, nodes as pageNodes } from '../nodes'
import { toldOf, unsent } from '../payments'
import type { Signer } from '../signer'
import { askOwner } from './askOwner'
import { codeOf, paying, sendOn } from './pay'

/** How a command names its wallet: whole, or by its id alone. */
export type WalletArgs = {
  userId: number
  walletId?: number
  wallet?: { id: number; addresses?: Record<string, string> }
}

export type Agreed = {
  /** The network fee in the chain's coin, as the user saw it. Without it, the first try only tells it. */
  fee: number | undefined
  /** Of the same payment before: it may count, too, or this one is made instead of it. */
  again?: boolean | 'instead'
}

/** For whatever others built: what its owner agreed to. */
export type HeldTo = { terms: Terms }

/** What a swap brings, by any name: for something else it is another swap. */
type Into = { into: string }

export type SendArgs = WalletArgs &
  Agreed & {
    chain: string
    /** The symbol. */
    token: string
    to: string
    amount: string
    tokenAddress?: string
    /** Of the token, as the app counts its amounts. */
    decimals?: number
    fromAddress?: string
    /** What it pays for, such as "packet 12": its record goes by this name. */
    order?: string
  }

export type EvmCallArgs = WalletArgs &
  Agreed &
  HeldTo & {
    chain: string
    /** Absent when the call data create a contract. */
    to?: string
    data?: string
    /** In wei. */
    value?: string
    gas?: string
    /** Tells one order of the user from another: the same is not made twice while it may still count. */
    order?: string
  }

type Environment = {
  /** Shown in the device prompt. */
  reason?: string
  nodes?: Nodes
  /** Brings what lies elsewhere of a wallet's keys, and opens nothing. */
  fetchKeys?(walletId: number): Promise<unknown>
}

/** Everything that signs for a wallet; the pages differ only in the signer. */
export function signingCommands(
  signerFor: (args: WalletArgs) => Promise<Signer>,
  {
    reason = '确认操作,请验证指纹或人脸',
    nodes = pageNodes,
    fetchKeys = async () => {},
  }: Environment = {},
) {
  /** The owner's consent comes first, and only then are keys touched. */
  async function open(args: WalletArgs, run: Run): Promise<Signer> {
    fetchKeys(Number(walletIdOf(args))).catch(() => {}) // the signer asks again
    await askOwner(reason)
    run.ensureInTime()
    // It stops signing once the app has given up on the command.
    return guarded(await signerFor(args), run.ensureInTime)
  }

  async function openOn(node: string, args: WalletArgs, run: Run): Promise<Job> {
    const { ensureInTime } = run
    return { node, userId: args.userId, signer: await open(args, run), ensureInTime }
  }

  const pay = paying(openOn)

  return {
    /** Somebody reads what is to be signed: meanwhile, all that comes over the line arrives. */
    async getReady({ chain, walletId }: { chain: string; walletId: number }) {
      await Promise.all([fetchKeys(walletId), codeOf(chain)])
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
      const sendIt = async (job: Job) => {
        if (!args.tokenAddress && !(await isNativeCoin(chain, args.token))) {
          throw new Error('缺少代币合约地址')
        }
        switch (chain) {
          case 'TRX':
            return (await import('../chains/tron')).sendTron(job, payment)
          case 'SOL':
            return (await import('../chains/solana')).sendSolana(job, payment)
          case 'SUI':
            return (await import('../chains/sui')).sendSui(job, payment)
          case 'BTC':
          case 'BTC_TR':
            return (await import('../chains/bitcoin')).sendBitcoin(job, chain, payment)
          default:
            return (await import('../chains/evm')).sendEvm(job, chain, payment)
        }
      }
      // The app reaches the same coin in several ways, and knows more of it in some.
      const meant = [args.tokenAddress, args.to, args.fromAddress].map(normalAddress)
      const { to, amount, tokenAddress } = payment
      const order = {
        name: args.order ?? orderOf(args, chain, ...meant, decimalText(amount) ?? ''),
        isOnce: Boolean(args.order),
        about: { walletId: walletIdOf(args), symbol: args.token, to, amount, tokenAddress },
      }
      return pay(nodeOf(nodes, chain), args, run, asTxHash, sendIt, order)
    },

    async evmCall({ terms, ...args }: EvmCallArgs, run: Run) {
      const chain = args.chain.toUpperCase()
      const call = evmCallOf(args)
      const order = args.order ? { name: orderOf(args, chain, args.order) } : undefined
      const sendIt = async (job: Job) =>
        (await import('../chains/evm')).callEvm(heldEvm(job, call, terms), chain, call)
      return pay(nodes.evm(chain), args, run, asTxHash, sendIt, order)
    },

    /** For a DApp that broadcasts by itself. */
    async evmSign({ terms, ...args }: EvmCallArgs, run: Run) {
      const chain = args.chain.toUpperCase()
      const call = evmCallOf(args)
      const job = { ...(await openOn(nodes.evm(chain), args, run)), shownFee: args.fee }
      const { signEvm } = await import('../chains/evm')
      const { transaction } = await signEvm(heldEvm(job, call, terms), chain, call)
      return { signedTransaction: transaction }
    },

    /** From now on the same order means another payment. */
    async paymentSeen({ userId, hash }: { userId: number; hash: string }) {
      await toldOf(userId, hash)
    },

    /** Its owner closed the app in a tunnel: nobody else has the payment. */
    async sendOn({ userId, hash }: { userId: number; hash: string }) {
      const payment = await unsent(userId, hash)
      if (payment) await sendOn(nodeOf(nodes, payment.chain), userId, payment)
    },

    async revoke(
      args: WalletArgs & Agreed & { chain: string; tokenAddress: string; spender: string },
      run: Run,
    ) {
      const chain = args.chain.toUpperCase()
      return pay(nodes.evm(chain), args, run, asTxHash, async (job) => {
        const { callEvm, takingBack } = await import('../chains/evm')
        const call = takingBack(args.tokenAddress, args.spender)
        // To a collection the same words mean that its piece 0 may be taken.
        return callEvm(heldEvm(job, call, { pays: [] }), chain, call)
      })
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

    async messageSigner({ message, signature }: { message: string; signature: string }) {
      const { messageSigner } = await import('../chains/evmMessages')
      return { address: await messageSigner(message, signature) }
    },

    async signTypedData(args: WalletArgs & { typedData: string }, run: Run) {
      const signer = await open(args, run)
      const { signEvmTypedData } = await import('../chains/evmMessages')
      return { signature: await signEvmTypedData(signer, args.typedData) }
    },

    async solSwap(
      {
        terms,
        bridge,
        ...args
      }: WalletArgs &
        Agreed &
        HeldTo &
        Into & { fromAddress: string; swapTransaction: string; bridge?: Bridge },
      run: Run,
    ) {
      const { swapTransaction: wire, fromAddress: wallet } = args
      const [paid] = terms.pays
      const order = { name: orderOf(args, 'swap', paid?.token, paid?.units, args.into) }
      const sendIt = async (job: Job) => {
        const { swapSolana } = await import('../chains/solanaSwap')
        return swapSolana(job, { wire, wallet, terms, bridge })
      }
      return pay(nodes.solana, args, run, asTxHash, sendIt, order)
    },

    /** As its chain has them: the app's lists may be wrong, or come from whoever sells the token. */
    async tokenDecimals({ chain, token }: { chain: string; token: string }) {
      const { decimalsOf } =
        chain === 'SOL'
          ? await import('../chains/solanaTrial')
          : chain === 'TRX'
            ? await import('../chains/tron')
            : await import('../chains/evmTrial')
      return { decimals: await decimalsOf(nodeOf(nodes, chain), token) }
    },

    /** What a page's transaction would do. Asks nobody, and signs nothing. */
    async evmForesee({
      chain,
      from,
      before,
      ...call
    }: Pick<EvmCallArgs, 'chain' | 'to' | 'data' | 'value'> & {
      from: string
      /** Calls that are going to be made first. */
      before?: { to: string; data: string }[]
    }) {
      const { countEvm, foreseeEvm } = await import('../chains/evmTrial')
      const node = nodes.evm(chain.toUpperCase())
      return countEvm(node, await foreseeEvm(node, { ...evmCallOf(call), from }, before))
    },

    async tronForesee({ rawDataHex }: { rawDataHex: unknown }) {
      return (await import('../chains/tronForeseen')).foreseeTron(nodes.tron, rawDataHex)
    },

    /** `mayAdd`: checks can hold the transaction to what is shown. */
    async solForesee({
      transaction: wire,
      address: wallet,
      mayAdd,
    }: {
      transaction: string
      address: string
      mayAdd?: boolean
    }) {
      const { foreseeSolana } = await import('../chains/solanaPage')
      return (await foreseeSolana(nodes.solana, { wire, wallet, mayAdd })).foreseen
    },

    async suiForesee({
      transaction,
      address,
      send,
    }: {
      transaction: string
      address: string
      send?: boolean
    }) {
      return (await import('../chains/suiTrial')).foreseeSui(nodes.sui, address, transaction, send)
    },

    async solSignTransaction(
      {
        terms,
        mayAdd,
        ...args
      }: WalletArgs &
        HeldTo & { fromAddress?: string; transaction: string; send?: boolean; mayAdd?: boolean },
      run: Run,
    ) {
      const { transaction: wire, fromAddress, send: isSent } = args
      const { signAndSendSolana, signSolana, solanaHash } = await import('../chains/solana')
      const { foreseeSolana, noteHandedOut } = await import('../chains/solanaPage')
      async function prepare(job: Job) {
        const wallet = fromAddress ?? job.signer.addresses.SOL ?? ''
        const request = { wire, wallet, mayAdd, terms }
        const { transaction, foreseen } = await foreseeSolana(job.node, request)
        return { transaction, heldJob: held(job, terms, async () => foreseen) }
      }
      if (isSent) {
        return pay(nodes.solana, args, run, asTxHash, async (job) => {
          const { transaction, heldJob } = await prepare(job)
          return signAndSendSolana(heldJob, transaction, fromAddress)
        })
      }
      const { transaction, heldJob } = await prepare(await openOn(nodes.solana, args, run))
      const signedTransaction = await signSolana(heldJob.signer, transaction, fromAddress)
      if (transaction !== wire && fromAddress)
        noteHandedOut(fromAddress, solanaHash(signedTransaction))
      return { signedTransaction }
    },

    async solSignMessage(args: WalletArgs & { message: string }, run: Run) {
      const signer = await open(args, run)
      const { signSolanaMessage } = await import('../chains/solana')
      return { signature: await signSolanaMessage(signer, args.message) }
    },

    /** `complete` is the page's transaction as it was shown, with all that the page left open. */
    async suiSignTransaction(
      {
        complete,
        terms,
        ...args
      }: WalletArgs & HeldTo & { transaction: string; complete: string; send?: boolean },
      run: Run,
    ) {
      const { signAndSendSui, signSui, suiEffects } = await import('../chains/sui')
      const { foreseeSui } = await import('../chains/suiTrial')
      const heldJob = (job: Job) =>
        held(job, terms, async () => {
          const address = job.signer.addresses.SUI ?? ''
          return (await foreseeSui(job.node, address, complete)).foreseen
        })
      if (!args.send) return signSui(heldJob(await openOn(nodes.sui, args, run)), complete)
      // A page takes a payment for failed when any of this is missing.
      let signed = { bytes: '', signature: '' }
      const sent = await pay(
        nodes.sui,
        args,
        run,
        (digest) => ({ digest, ...signed }),
        (job) =>
          signAndSendSui(heldJob(job), complete, (made) => {
            signed = made
          }),
      )
      return { ...sent, effects: await suiEffects(nodes.sui, sent.digest) }
    },

    async suiSignMessage(args: WalletArgs & { message: string }, run: Run) {
      const signer = await open(args, run)
      return (await import('../chains/sui')).signSuiMessage(signer, args.message)
    },

    async sendSuiNft(
      args: WalletArgs & Agreed & { toAddress: string; objectId: string },
      run: Run,
    ) {
      return pay(nodes.sui, args, run, asDigest, async (job) =>
        (await import('../chains/sui')).sendSuiObject(job, args.toAddress, args.objectId),
      )
    },

    async tronSignTx(
      { terms, unsignedTx, ...args }: WalletArgs & HeldTo & { unsignedTx: TronTransaction },
      run: Run,
    ) {
      const job = await openOn(nodes.tron, args, run)
      const { foreseeTron } = await import('../chains/tronForeseen')
      const { signer } = held(job, terms, async () =>
        foreseeTron(nodes.tron, unsignedTx.raw_data_hex),
      )
      const { signTronTransaction } = await import('../chains/tron')
      return { signedTx: await signTronTransaction(signer, unsignedTx) }
    },

    /** The owner consented when the transaction was signed. */
    async tronBroadcast({ signedTx }: { signedTx: TronTransaction }, run: Run) {
      const { broadcastTron } = await import('../chains/tron')
      const sending = (hash: string) => run.sending(asTxid(hash))
      const job = { node: nodes.tron, ensureInTime: run.ensureInTime, sending }
      return asTxid(await broadcastTron(job, signedTx))
    },

    async tronSwap(
      {
        terms,
        ...args
      }: WalletArgs &
        Agreed &
        HeldTo &
        Into & {
          built: TronCall & { routerAddress?: string }
          fromContract?: string
          amountInRaw: string
        },
      run: Run,
    ) {
      const { built, fromContract, amountInRaw } = args
      const { to: contract, data, value = '0' } = built
      const order = { name: orderOf(args, 'swap', fromContract, amountInRaw, args.into) }
      const sendIt = async (job: Job) => {
        const { foreseeTronCall } = await import('../chains/tronForeseen')
        const owner = job.signer.addresses.TRX ?? ''
        const heldJob = held(job, terms, async () =>
          foreseeTronCall({ owner, contract, data, sun: BigInt(value) }),
        )
        const { swapTron } = await import('../chains/tron')
        return swapTron(heldJob, built, fromContract, BigInt(amountInRaw))
      }
      return pay(nodes.tron, args, run, asTxid, sendIt, order)
    },

    async btcSignMessage(args: WalletArgs & { message: string; address?: string }, run: Run) {
      const signer = await open(args, run)
      const { signBitcoinMessage } = await import('../chains/bitcoin')
      return { signature: await signBitcoinMessage(signer, args.message, args.address) }
    },
  } satisfies Commands
}

const walletIdOf = ({ walletId, wallet }: WalletArgs) => walletId ?? wallet?.id

/** Tells one order of a wallet from another. */
const orderOf = (wallet: WalletArgs, ...meant: (string | undefined)[]) =>
  JSON.stringify([walletIdOf(wallet), ...meant])

const asTxHash = (txHash: string) => ({ txHash })
const asTxid = (txid: string) => ({ txid })
const asDigest = (digest: string) => ({ digest })

function nodeOf(nodes: Nodes, chain: string): string {
  switch (chain) {
    case 'TRX':
      return nodes.tron
    case 'SOL':
      return nodes.solana
    case 'SUI':
      return nodes.sui
    case 'BTC':
    case 'BTC_TR':
      return nodes.bitcoin
    default:
      return nodes.evm(chain)
  }
}

/** What only a signer reads, such as a blank in front, would escape every trial. */
const asNodesRead = (text?: string) => text?.trim().replace(/^0X/, '0x')

function evmCallOf({ value, gas, ...call }: Pick<EvmCallArgs, 'to' | 'data' | 'value' | 'gas'>) {
  const [to, data] = [call.to, call.data].map(asNodesRead)
  const isReadable = /^0x([0-9a-f]{2})*$/i.test(data || '0x')
  const createsNothing = to === undefined && (data ?? '').length <= 2
  if (!isReadable || createsNothing) throw new Error('交易数据无法识别')
  return {
    to,
    data: (data || undefined) as `0x${string}` | undefined,
    value: BigInt(value || '0'),
    gas: gas ? BigInt(gas) : undefined,
  }
}

/** The call is tried out while the rest of its transaction is made ready. */
function heldEvm(job: Job, call: EvmCall, terms: Terms): Job {
  const trial = import('../chains/evmTrial')
  const from = job.signer.addresses.EVM ?? ''
  return held(
    job,
    terms,
    async () => (await trial).foreseeEvm(job.node, { ...call, from }),
    async (foreseen) => (await trial).countEvm(job.node, foreseen),
  )
}

/**
 * The same job, whose signer signs nothing but what its owner has agreed to. `forEyes` completes what
 * the owner is shown otherwise.
 */
function held(
  job: Job,
  terms: Terms,
  foresee: () => Promise<Foreseen>,
  forEyes = async (foreseen: Foreseen) => foreseen,
): Job {
  const check = foresee().then(async (foreseen) => {
    if (!isAgreed(terms, foreseen)) throw notAgreed(await forEyes(foreseen))
  })
  check.catch(() => {}) // whoever signs hears of it
  return { ...job, signer: guarded(job.signer, () => check) }
}

/** The same signer, which signs only after a check that passes. */
function guarded(signer: Signer, check: () => void | Promise<void>): Signer {
  const checked =
    <Args extends unknown[], Result>(sign: (...args: Args) => Promise<Result>) =>
    async (...args: Args) => {
      await check()
      return sign(...args)
    }
  return {
    addresses: signer.addresses,
    publicKey: (family, address) => signer.publicKey(family, address),
    ecdsa: checked((...args: Parameters<Signer['ecdsa']>) => signer.ecdsa(...args)),
    schnorr: checked((...args: Parameters<Signer['schnorr']>) => signer.schnorr(...args)),
    eddsa: checked((...args: Parameters<Signer['eddsa']>) => signer.eddsa(...args)),
  }
}
