import { base58, base64 } from '@scure/base'
import {
  type Address,
  address,
  type EncodedAccount,
  getBase58Decoder,
  getCompiledTransactionMessageDecoder,
  getTransactionDecoder,
  isAddress,
  lamports,
  type Transaction,
} from '@solana/kit'
import { TOKEN_PROGRAM_ADDRESS } from '@solana-program/token'
import { FailedTransactionMetadata, LiteSVM, Rent, type TransactionMetadata } from 'litesvm'
import { formatUnits } from 'viem'
import { solanaFee } from '../../../src/chains/solanaFee'
import type { Service } from '../../context'
import { RpcError, serveRpc } from '../jsonRpc'
import type { Ledger } from '../ledger'
import { nextBlock } from '../nextBlock'
import { accountStore, type TokenAccount, tokenAccount } from './accounts'
import { isRecentBlockhash, latestBlockhash, slotAt } from './blockhash'
import { BRIDGE, bridgeProgram } from './bridgeProgram'
import { type Failure, failureOf } from './failure'
import { legsOf } from './legs'
import { withLent, withoutLent } from './lentFee'
import { tokenAccountOf } from './transfer'

const CONFIRM_MS = 2500
const OK = { Ok: null }
/** What it takes here to be served first, in micro-lamports per compute unit. */
const USUAL_PRIORITY = 1000
const REFUSED = { isRefused: true, used: 0n, accounts: [] }

const OLD_MEMO = address('Memo1UhkJRfHyvLMcVucJwxXeuD728EqVDDwQDxFMNo')
/** Raydium's address, for sites to try. Here it takes every order, and nothing comes of it. */
const EXCHANGE = address('675kPX9MHTjS2zt1qfr1NYHuzeLXfQM9H24wFSUt1Mp8')

type Encoding = { encoding?: 'base58' | 'base64' | 'jsonParsed' }
type Result = { failure: Failure | null; fee: string; logs: string }

/** Solana: a real runtime inside this process, started when somebody first asks it. */
export function solana({ app, db }: Pick<Service, 'app' | 'db'>, ledger: Ledger) {
  db.exec(`create table if not exists sol_results (
    signature text primary key, failure text not null, fee integer not null, logs text not null
  ) without rowid`)
  const accounts = accountStore(db, ledger)
  const next = nextBlock(CONFIRM_MS)
  let runtime: LiteSVM | undefined

  function vm(): LiteSVM {
    if (runtime) return runtime
    runtime = new LiteSVM().withBlockhashCheck(false) // lifetimes are checked below
    runtime.setRent(new Rent(3480n, 2, 50)) // what the live chain asks: 2039280 for a token account
    const memo = runtime.getAccount(OLD_MEMO)
    if (memo.exists) runtime.addProgram(EXCHANGE, memo.data)
    runtime.addProgram(BRIDGE, bridgeProgram)
    for (const account of accounts.all()) runtime.setAccount(account)
    return runtime
  }

  const now = () => slotAt(Date.now())
  const context = () => ({ apiVersion: '2.0.0', slot: now() })
  const read = (place: Address): EncodedAccount | null => {
    const account = vm().getAccount(place)
    return account.exists ? account : null
  }

  function decode(text: string, encoding: string) {
    try {
      const bytes = (encoding === 'base64' ? base64 : base58).decode(text)
      const transaction = getTransactionDecoder().decode(bytes)
      const message = getCompiledTransactionMessageDecoder().decode(transaction.messageBytes)
      return { transaction, message }
    } catch {
      throw new RpcError(-32602, 'failed to deserialize transaction')
    }
  }

  /** Runs a transaction without keeping what it does. */
  function tryOut({ transaction, message }: Sent, sigVerify = true): Trial {
    const payer = message.staticAccounts[0] as Address
    const fee = solanaFee(message)
    const own = accounts.raised(payer, '', payer, 0n)
    const lent = ledger.feeCredits.left('SOL', payer)
    if (lent) vm().setAccount(accounts.raised(payer, '', payer, withLent(lent)))
    try {
      const trial = vm().withSigverify(sigVerify).simulateTransaction(transaction)
      const meta = trial.meta()
      if (trial instanceof FailedTransactionMetadata) {
        const failure = failureOf(trial)
        // What the runtime gives a mere number was refused before it ran.
        if (typeof trial.err() === 'number') return { ...REFUSED, failure, meta }
        const unpaid = fee > lent ? fee - lent : 0n
        const left = lamports(own.lamports - unpaid)
        return { failure, meta, used: fee - unpaid, accounts: [{ ...own, lamports: left }] }
      }
      const isNew = (account: EncodedAccount) => !read(account.address)
      const done = withoutLent(lent, { payer, fee }, trial.postAccounts(), isNew)
      if (done) return { ...done, meta, failure: null }
      return { ...REFUSED, failure: { InsufficientFundsForRent: { account_index: 0 } }, meta }
    } catch {
      throw new RpcError(-32003, 'Transaction signature verification failure')
    } finally {
      vm().withSigverify(true)
      if (lent) vm().setAccount(own)
    }
  }

  function refuse({ failure, meta }: Trial): never {
    if (failure === 'SignatureFailure') {
      throw new RpcError(-32003, 'Transaction signature verification failure')
    }
    throw new RpcError(-32002, `Transaction simulation failed: ${JSON.stringify(failure)}`, {
      err: failure,
      logs: meta.logs(),
      unitsConsumed: Number(meta.computeUnitsConsumed()),
    })
  }

  function submit(text: string, { encoding = 'base58', skipPreflight = false }: SendOptions = {}) {
    const sent = decode(text, encoding)
    const { transaction, message } = sent
    if (!isRecentBlockhash(ledger.seed, now(), String(lifetimeOf(message)))) {
      throw new RpcError(-32002, 'Transaction simulation failed: Blockhash not found', {
        err: 'BlockhashNotFound',
        logs: [],
      })
    }
    const [payer] = message.staticAccounts
    const signed = payer && transaction.signatures[payer]
    if (!payer || !signed) throw new RpcError(-32003, 'Transaction signature verification failure')
    const signature = getBase58Decoder().decode(signed)
    if (ledger.transaction('SOL', signature)) {
      throw new RpcError(
        -32002,
        'Transaction simulation failed: This transaction has already been processed',
        {
          err: 'AlreadyProcessed',
          logs: [],
        },
      )
    }
    const trial = tryOut(sent)
    if (trial.failure && (!skipPreflight || trial.isRefused)) refuse(trial)
    const changes = trial.failure
      ? []
      : trial.accounts.map((after) => ({ before: read(after.address), after }))
    ledger.save({
      chain: 'SOL',
      hash: signature,
      status: 'pending',
      height: 0,
      legs: legsOf(changes, payer, paidFee(message, trial), programOf(message)),
      raw: base64.encode((encoding === 'base64' ? base64 : base58).decode(text)),
    })
    confirmSoon(signature)
    return signature
  }

  function confirmSoon(signature: string) {
    next.soon(() => {
      confirm(signature)
    })
  }

  function confirm(signature: string) {
    const raw = ledger.transaction('SOL', signature)?.raw ?? ''
    const sent = decode(raw, 'base64')
    const { message } = sent
    const payer = message.staticAccounts[0] as Address
    const trial = tryOut(sent)
    const { failure, accounts: touched, used, meta } = trial
    const changes = touched.map((after) => ({ before: read(after.address), after }))
    for (const account of touched) vm().setAccount(account)

    ledger.atomically(() => {
      ledger.feeCredits.use('SOL', payer, used)
      if (failure) ledger.settle('SOL', signature, 'failed', now())
      else {
        const legs = legsOf(changes, payer, paidFee(message, trial), programOf(message))
        ledger.save({ chain: 'SOL', hash: signature, status: 'confirmed', height: now(), legs })
      }
      db.prepare('insert or replace into sol_results values (?, ?, ?, ?)').run(
        signature,
        JSON.stringify(failure),
        Number(solanaFee(message)),
        JSON.stringify(meta.logs()),
      )
      touched.forEach(accounts.put)
    })
  }

  function resultOf(signature: string) {
    const result = db.prepare('select * from sol_results where signature = ?').get(signature) as
      | (Omit<Result, 'failure'> & { failure: string })
      | undefined
    const sent = ledger.transaction('SOL', signature)
    if (!result || !sent) return null
    const err = JSON.parse(result.failure) as Failure | null
    return { err, fee: Number(result.fee), logs: JSON.parse(result.logs) as string[], sent }
  }

  function statusOf(signature: string) {
    const result = resultOf(signature)
    const waiting = ledger.transaction('SOL', signature)
    if (!result) {
      if (waiting?.status !== 'pending') return null
      const slot = slotAt(waiting.at)
      return { slot, confirmations: 0, confirmationStatus: 'processed', err: null, status: OK }
    }
    const { err, sent } = result
    const slot = sent.height || slotAt(sent.at)
    const age = now() - slot
    return {
      slot,
      confirmations: age > 32 ? null : age,
      confirmationStatus: age > 32 ? 'finalized' : 'confirmed',
      err,
      status: err ? { Err: err } : OK,
    }
  }

  function shown(account: EncodedAccount, encoding: Encoding['encoding'] = 'base64') {
    const token = encoding === 'jsonParsed' && tokenAccount(account)
    return {
      data: token
        ? { program: 'spl-token', space: 165, parsed: { type: 'account', info: parsed(token) } }
        : encoding === 'base58'
          ? [base58.encode(new Uint8Array(account.data)), 'base58']
          : [base64.encode(new Uint8Array(account.data)), 'base64'],
      executable: account.executable,
      lamports: Number(account.lamports),
      owner: account.programAddress,
      rentEpoch: 0,
      space: Number(account.space),
    }
  }

  function parsed({ mint, owner, amount, isNative }: TokenAccount) {
    return {
      isNative,
      mint,
      owner,
      state: 'initialized',
      tokenAmount: tokenAmount(mint, amount),
    }
  }

  function tokenAmount(mint: string, amount: bigint) {
    const decimals = ledger.token('SOL', mint)?.decimals ?? 0
    const text = formatUnits(amount, decimals)
    return { amount: String(amount), decimals, uiAmount: Number(text), uiAmountString: text }
  }

  serveRpc(app, '/chain/sol', {
    getHealth: () => 'ok',
    getVersion: () => ({ 'solana-core': '2.0.0', 'feature-set': 0 }),
    getGenesisHash: () => latestBlockhash(ledger.seed, 0).blockhash,
    getSlot: now,
    getBlockHeight: now,
    getEpochInfo: () => {
      const slot = now()
      const [slotsInEpoch, epoch] = [432_000, Math.floor(slot / 432_000)]
      const slotIndex = slot % slotsInEpoch
      return { absoluteSlot: slot, blockHeight: slot, epoch, slotIndex, slotsInEpoch }
    },
    getLatestBlockhash: () => ({ context: context(), value: latestBlockhash(ledger.seed, now()) }),
    isBlockhashValid: (named: string) => ({
      context: context(),
      value: isRecentBlockhash(ledger.seed, now(), named),
    }),
    // What wallets ask before they pay: what is lent for fees counts.
    getBalance: (holder: string) => ({
      context: context(),
      value: Number(
        (read(address(holder))?.lamports ?? 0n) + ledger.feeCredits.left('SOL', holder),
      ),
    }),
    getAccountInfo: (place: string, { encoding }: Encoding = {}) => {
      const account = read(address(place))
      return { context: context(), value: account && shown(account, encoding) }
    },
    getMultipleAccounts: (places: string[], { encoding }: Encoding = {}) => ({
      context: context(),
      value: places.map((place) => {
        const account = read(address(place))
        return account && shown(account, encoding)
      }),
    }),
    getTokenAccountsByOwner: (
      owner: string,
      { mint, programId = TOKEN_PROGRAM_ADDRESS }: { mint?: string; programId?: string },
      { encoding }: Encoding = {},
    ) => ({
      context: context(),
      value: accounts
        .tokensOf(address(owner))
        .filter(
          (account) => programId === TOKEN_PROGRAM_ADDRESS && (!mint || account.mint === mint),
        )
        .map((account) => ({
          pubkey: account.address,
          account: shown(read(account.address) as EncodedAccount, encoding),
        })),
    }),
    getTokenAccountBalance: (place: string) => {
      const account = read(address(place))
      const token = account && tokenAccount(account)
      if (!token) throw new RpcError(-32602, 'Invalid param: could not find account')
      return { context: context(), value: tokenAmount(token.mint, token.amount) }
    },
    getMinimumBalanceForRentExemption: (size: number) =>
      Number(vm().minimumBalanceForRentExemption(BigInt(size))),
    getRecentPrioritizationFees: () =>
      Array.from({ length: 5 }, (_, back) => ({
        slot: now() - back,
        prioritizationFee: USUAL_PRIORITY,
      })),
    getFeeForMessage: (message: string) => ({
      context: context(),
      value: Number(
        solanaFee(getCompiledTransactionMessageDecoder().decode(base64.decode(message))),
      ),
    }),
    simulateTransaction: (text: string, options: SimulateOptions = {}) => {
      const { encoding = 'base58', sigVerify = false, accounts: wanted } = options
      const { failure, meta, accounts: after } = tryOut(decode(text, encoding), sigVerify)
      const changed = new Map(after.map((account) => [account.address, account]))
      return {
        context: context(),
        value: {
          err: failure,
          logs: meta.logs(),
          unitsConsumed: Number(meta.computeUnitsConsumed()),
          accounts:
            !failure && wanted
              ? wanted.addresses.map((place) => {
                  const account = changed.get(address(place)) ?? read(address(place))
                  return account?.lamports ? shown(account, wanted.encoding) : null
                })
              : null,
          returnData: null,
        },
      }
    },
    sendTransaction: submit,
    getSignatureStatuses: (signatures: string[]) => ({
      context: context(),
      value: signatures.map(statusOf),
    }),
    getSignaturesForAddress: (address: string, { limit = 1000 }: { limit?: number } = {}) => {
      const signatures = new Set(
        ledger.legs(address).flatMap(({ chain, hash }) => (chain === 'SOL' ? hash : [])),
      )
      return [...signatures].slice(0, limit).map((signature) => ({ signature }))
    },
    getTransaction: (signature: string) => {
      const result = resultOf(signature)
      if (!result) return null
      const { err, fee, logs, sent } = result
      return {
        slot: sent.height || slotAt(sent.at),
        blockTime: Math.floor(sent.at / 1000),
        transaction: [sent.raw, 'base64'],
        meta: { err, fee, logMessages: logs },
      }
    },
  })

  for (const { hash } of ledger.pending('SOL')) confirmSoon(hash)

  return {
    isAddress,
    async give(_chain: string, holder: string, token: string, units: bigint) {
      const owner = address(holder)
      const place = token ? await tokenAccountOf(owner, address(token)) : owner
      const account = accounts.raised(holder, token, place, units)
      accounts.put(account)
      runtime?.setAccount(account)
    },
    height: now,
    close: next.stop,
  }
}

type SendOptions = { encoding?: 'base58' | 'base64'; skipPreflight?: boolean }
type SimulateOptions = Pick<SendOptions, 'encoding'> & {
  sigVerify?: boolean
  accounts?: { addresses: string[]; encoding?: 'base64' }
}
type Sent = { transaction: Transaction; message: Message }
type Trial = {
  failure: Failure | null
  /** No block takes it: not even its fee is paid. */
  isRefused?: boolean
  meta: TransactionMetadata
  /** Everything it changed, as it is afterwards. */
  accounts: EncodedAccount[]
  /** Of what is lent for fees. */
  used: bigint
}
type Message = ReturnType<ReturnType<typeof getCompiledTransactionMessageDecoder>['decode']>

const lifetimeOf = (message: Message) => ('lifetimeToken' in message ? message.lifetimeToken : '')

/** What the payer's own coins paid of the fee. */
function paidFee(message: Message, { used }: Trial): bigint {
  const fee = solanaFee(message)
  return fee > used ? fee - used : 0n
}

/** The program that a transaction is about: the last one it calls. */
function programOf(message: Message): string {
  const last = 'instructions' in message ? message.instructions.at(-1) : undefined
  return (last && message.staticAccounts[last.programAddressIndex]) ?? ''
}
