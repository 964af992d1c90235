/*
 * Runs a Solana chain inside the process and answers Solana's JSON-RPC calls for it. A submitted
 * transaction is checked, simulated and saved as pending. After a delay, `confirm` simulates it
 * again on the state of that moment and applies the outcome. The runtime only ever simulates, so
 * the resulting accounts have to be written back by hand, to the runtime and to the database. The
 * database is the lasting copy, from which a new runtime is filled.
 */
import { base64 } from '@scure/base'
import {
  type Address,
  address,
  type EncodedAccount,
  getBase58Decoder,
  getCompiledTransactionMessageDecoder,
  getTransactionDecoder,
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
import { accountStore, rentFor, tokenAccount } from './accounts'
import { isRecentBlockhash, latestBlockhash, slotAt } from './blockhash'
import { BRIDGE, bridgeProgram } from './bridgeProgram'
import { legsOf } from './legs'
import { withLent, withoutLent } from './lentFee'
import { tokenAccountOf } from './transfer'

const CONFIRM_MS = 2500
/** The priority fee for fast confirmation, in micro-lamports per compute unit. */
const USUAL_PRIORITY = 1000
/** The transaction is in no block, and doesn't even pay its fee. */
const REFUSED = { used: 0n, accounts: [] }

const OLD_MEMO = address('Memo1UhkJRfHyvLMcVucJwxXeuD728EqVDDwQDxFMNo')
/**
 * Raydium's address, so that sites can be tried. This program accepts every order and does nothing.
 */
const EXCHANGE = address('675kPX9MHTjS2zt1qfr1NYHuzeLXfQM9H24wFSUt1Mp8')

type Encoding = { encoding?: 'base64' | 'jsonParsed' }

/** The runtime's own error text. */
const failureOf = (failed: FailedTransactionMetadata) =>
  /err: (.*?), meta:/.exec(String(failed))?.[1] ?? 'Failed'

/** The error that nodes return, and libraries expect, for a failed preflight check. */
const refusal = (err: string, logs: string[] = []) =>
  new RpcError(-32002, `Transaction simulation failed: ${err}`, { err, logs })

/**
 * The local Solana chain. Its runtime is part of this process and starts with the first request.
 */
export function solana({ app, db }: Pick<Service, 'app' | 'db'>, ledger: Ledger) {
  // The failure is stored as JSON, so a success is the text null and satisfies the constraint. A
  // missing row means that the chain hasn't confirmed the transaction.
  db.exec(`create table if not exists sol_results (
    signature text primary key, failure text not null, fee integer not null
  ) without rowid`)
  const accounts = accountStore(db, ledger)
  const next = nextBlock(CONFIRM_MS)
  let runtime: LiteSVM | undefined

  function vm(): LiteSVM {
    if (runtime) return runtime
    runtime = new LiteSVM().withBlockhashCheck(false) // lifetimes are checked below
    // 3480 * 2 is the 6960 lamports per byte in `rentFor`, and the two have to stay equal. If the
    // runtime asked for more, token accounts funded with TOKEN_ACCOUNT_RENT would be below its
    // minimum. If it asked for less, `withoutLent` would no longer recognise new ones by their
    // balance.
    runtime.setRent(new Rent(3480n, 2, 50)) // what the live chain asks: 2039280 for a token account
    // The exchange runs the code of the memo program that the runtime brings along. Without that
    // program, the exchange's address stays unused.
    const memo = runtime.getAccount(OLD_MEMO)
    if (memo.exists) runtime.addProgram(EXCHANGE, memo.data)
    runtime.addProgram(BRIDGE, bridgeProgram)
    for (const account of accounts.all()) runtime.setAccount(account)
    return runtime
  }

  const now = () => slotAt(Date.now())
  const asOfNow = <Value>(value: Value) => ({
    context: { apiVersion: '2.0.0', slot: now() },
    value,
  })
  // Reads the runtime's copy. Pending transactions don't show in it, because only `confirm` and
  // `give` change it for good.
  const read = (place: Address): EncodedAccount | null => {
    const account = vm().getAccount(place)
    return account.exists ? account : null
  }

  function decode(text: string): Sent {
    try {
      const bytes = base64.decode(text)
      const transaction = getTransactionDecoder().decode(bytes)
      const message = getCompiledTransactionMessageDecoder().decode(transaction.messageBytes)
      return { transaction, message }
    } catch {
      throw new RpcError(-32602, 'failed to deserialize transaction')
    }
  }

  /** Simulates a transaction. */
  function simulate({ transaction, message }: Sent, sigVerify = true): Trial {
    // The first account of a Solana message is the one that pays the fee.
    const payer = message.staticAccounts[0] as Address
    const fee = solanaFee(message)
    // Adds nothing: this is the payer's stored account without the credit, kept to undo the loan
    // below.
    const own = accounts.raised(payer, '', payer, 0n)
    const lent = ledger.feeCredits.left('SOL', payer)
    // The runtime must see the credit as ordinary balance, or it would reject a payer without SOL
    // before running any instruction.
    if (lent) vm().setAccount(accounts.raised(payer, '', payer, withLent(lent)))
    try {
      const trial = vm().withSigverify(sigVerify).simulateTransaction(transaction)
      const meta = trial.meta()
      if (trial instanceof FailedTransactionMetadata) {
        const failure = failureOf(trial)
        // Errors that are just a number mean that the transaction was rejected before it ran.
        if (typeof trial.err() === 'number') return { ...REFUSED, failure, meta }
        // A transaction that fails while running still costs its fee, and the credit pays first.
        // With a fee of 5000 and a credit of 3000, the credit loses 3000 and the payer's own
        // balance 2000. The other accounts stay as they were.
        const unpaid = fee > lent ? fee - lent : 0n
        const left = lamports(own.lamports - unpaid)
        return { failure, meta, used: fee - unpaid, accounts: [{ ...own, lamports: left }] }
      }
      const isNew = (account: EncodedAccount) => !read(account.address)
      // Takes the loan out of the result again. Null means that the transaction would have passed
      // credit on, so it is refused as a whole.
      const done = withoutLent(lent, { payer, fee }, trial.postAccounts(), isNew)
      if (done) return { ...done, meta, failure: null }
      return { ...REFUSED, failure: 'InsufficientFundsForRent { account_index: 0 }', meta }
    } catch {
      throw new RpcError(-32003, 'Transaction signature verification failure')
    } finally {
      // Both changes to the shared runtime are undone on every path, thrown errors included.
      // Nothing is awaited in between, so no other request can see them.
      vm().withSigverify(true)
      if (lent) vm().setAccount(own)
    }
  }

  /** Returns the transfers of a transaction. Has to be called before its accounts are saved. */
  function movedBy(message: Message, { accounts, used }: Trial) {
    const fee = solanaFee(message)
    // The state before comes from the runtime. Once the new accounts are set there, both sides
    // would be equal and no transfer would be left.
    const changes = accounts.map((after) => ({ before: read(after.address), after }))
    const payer = message.staticAccounts[0] as Address
    // Passes on just the part of the fee that the payer's own balance bore. With a fee of 5000 and
    // 3000 of credit used, that is 2000. If the credit also paid rent, it exceeds the fee and the
    // result is 0.
    return legsOf(changes, payer, fee > used ? fee - used : 0n, programOf(message))
  }

  function submit(text: string, { skipPreflight = false } = {}) {
    const sent = decode(text)
    const { transaction, message } = sent
    // Checked here because the runtime's own check is switched off. `confirm` doesn't repeat it,
    // so a pending transaction can still be confirmed when its blockhash has become too old.
    if (!isRecentBlockhash(ledger.seed, now(), String(lifetimeOf(message)))) {
      throw refusal('BlockhashNotFound')
    }
    const [payer] = message.staticAccounts
    const signed = payer && transaction.signatures[payer]
    if (!payer || !signed) throw new RpcError(-32003, 'Transaction signature verification failure')
    // The payer's signature in base58 serves as the id of the transaction.
    const signature = getBase58Decoder().decode(signed)
    // Simulating leaves no trace in the runtime, so the ledger has to recognise a transaction that
    // was sent before.
    if (ledger.transaction('SOL', signature)) {
      throw refusal('AlreadyProcessed')
    }
    const trial = simulate(sent)
    if (trial.failure === 'SignatureFailure') {
      throw new RpcError(-32003, 'Transaction signature verification failure')
    }
    // Skipping the preflight check lets a failing transaction through if it at least pays its fee,
    // because its trial then contains the payer's account. A trial without accounts is refused in
    // any case.
    const isRefused = !skipPreflight || !trial.accounts.length
    if (trial.failure && isRefused) throw refusal(trial.failure, trial.meta.logs())
    ledger.save({
      chain: 'SOL',
      hash: signature,
      status: 'pending',
      height: 0,
      legs: movedBy(message, trial),
      raw: text,
    })
    // Comes after saving, because `confirm` reads the raw transaction back from the ledger.
    confirmSoon(signature)
    return signature
  }

  const confirmSoon = (signature: string) => next.soon(() => confirm(signature))

  function confirm(signature: string) {
    const raw = ledger.transaction('SOL', signature)?.raw ?? ''
    const sent = decode(raw)
    const { message } = sent
    const payer = message.staticAccounts[0] as Address
    // Runs again because other transactions may have been confirmed since the submission. One that
    // passed then can fail now, and the reverse.
    const trial = simulate(sent)
    const { failure, accounts: touched, used } = trial
    const legs = movedBy(message, trial)
    // After a failed run, this is just the payer's account with the fee deducted.
    for (const account of touched) vm().setAccount(account)

    // The used credit, the ledger entry, the result and the accounts describe one event. If only
    // some of them were stored, a restart would continue from balances that contradict the
    // history.
    ledger.atomically(() => {
      ledger.feeCredits.use('SOL', payer, used)
      if (failure) ledger.settle('SOL', signature, 'failed', now())
      else {
        // Replaces the transfers recorded at submission with those of this run. A failed
        // transaction keeps the earlier ones.
        ledger.save({ chain: 'SOL', hash: signature, status: 'confirmed', height: now(), legs })
      }
      db.run`insert or replace into sol_results values
        (${signature}, ${JSON.stringify(failure)}, ${Number(solanaFee(message))})`
      touched.forEach(accounts.put)
    })
  }

  const resultOf = (signature: string) =>
    db.row<{ failure: string; fee: number }>`
      select failure, fee from sol_results where signature = ${signature}`

  function statusOf(signature: string) {
    const sent = ledger.transaction('SOL', signature)
    const result = resultOf(signature)
    // Null tells clients that the chain doesn't know the signature. A transaction without a result
    // is only reported while it is pending.
    if (!sent || (!result && sent.status !== 'pending')) return null
    // A pending transaction has height 0, so its slot is derived from the time at which it was
    // sent.
    return {
      slot: sent.height || slotAt(sent.at),
      confirmations: 0,
      confirmationStatus: result ? 'confirmed' : 'processed',
      err: result ? JSON.parse(result.failure) : null,
    }
  }

  function describe(account: EncodedAccount, encoding: Encoding['encoding'] = 'base64') {
    // Only token accounts have a parsed form here. Other accounts are returned as base64 even if
    // the parsed form was requested.
    const token = encoding === 'jsonParsed' && tokenAccount(account)
    const info = token && {
      mint: token.mint,
      owner: token.owner,
      isNative: token.isNative,
      tokenAmount: tokenAmount(token.mint, token.amount),
    }
    return {
      data: info
        ? { program: 'spl-token', space: 165, parsed: { type: 'account', info } }
        : [base64.encode(new Uint8Array(account.data)), 'base64'],
      executable: account.executable,
      lamports: Number(account.lamports),
      owner: account.programAddress,
      rentEpoch: 0,
      space: Number(account.space),
    }
  }

  function tokenAmount(mint: string, amount: bigint) {
    // A token that the ledger doesn't know counts as having no decimals. With 6 decimals, 1500001
    // units become 1.500001.
    const decimals = ledger.token('SOL', mint)?.decimals ?? 0
    const text = formatUnits(amount, decimals)
    return { amount: String(amount), decimals, uiAmount: Number(text), uiAmountString: text }
  }

  serveRpc(app, '/chain/sol', {
    getLatestBlockhash: () => asOfNow(latestBlockhash(ledger.seed, now())),
    // Includes the fee credit, because wallets check this balance before they pay.
    getBalance: (holder: string) =>
      asOfNow(
        Number((read(address(holder))?.lamports ?? 0n) + ledger.feeCredits.left('SOL', holder)),
      ),
    getAccountInfo: (place: string, { encoding }: Encoding = {}) => {
      const account = read(address(place))
      return asOfNow(account && describe(account, encoding))
    },
    getMultipleAccounts: (places: string[], { encoding }: Encoding = {}) =>
      asOfNow(
        places.map((place) => {
          const account = read(address(place))
          return account && describe(account, encoding)
        }),
      ),
    // The list comes from the database and the content from the runtime. The cast relies on both
    // having the same accounts, which is why `confirm` and `give` write to both. Asking for
    // another token program gives an empty list.
    getTokenAccountsByOwner: (
      owner: string,
      { mint, programId = TOKEN_PROGRAM_ADDRESS }: { mint?: string; programId?: string },
      { encoding }: Encoding = {},
    ) =>
      asOfNow(
        accounts
          .tokensOf(address(owner))
          .filter((one) => programId === TOKEN_PROGRAM_ADDRESS && (!mint || one.mint === mint))
          .map(({ address: pubkey }) => ({
            pubkey,
            account: describe(read(pubkey) as EncodedAccount, encoding),
          })),
      ),
    getTokenAccountBalance: (place: string) => {
      const account = read(address(place))
      const token = account && tokenAccount(account)
      if (!token) throw new RpcError(-32602, 'Invalid param: could not find account')
      return asOfNow(tokenAmount(token.mint, token.amount))
    },
    getMinimumBalanceForRentExemption: (bytes: number) => Number(rentFor(bytes)),
    getRecentPrioritizationFees: () => [{ slot: now(), prioritizationFee: USUAL_PRIORITY }],
    // Signatures aren't verified by default, so a wallet can try a transaction before the user
    // signs it.
    simulateTransaction: (text: string, { sigVerify = false, accounts: wanted }: Wish = {}) => {
      const { failure, meta, accounts: after } = simulate(decode(text), sigVerify)
      const changed = new Map(after.map((account) => [account.address, account]))
      // Accounts that the transaction leaves alone are answered with their current state. One that
      // ends without lamports is closed and becomes null.
      const seen = wanted?.addresses.map((place) => {
        const account = changed.get(address(place)) ?? read(address(place))
        return account?.lamports ? describe(account) : null
      })
      const unitsConsumed = Number(meta.computeUnitsConsumed())
      const accounts = (!failure && seen) || null
      return asOfNow({ err: failure, logs: meta.logs(), unitsConsumed, accounts, returnData: null })
    },
    sendTransaction: submit,
    getSignatureStatuses: (signatures: string[]) => asOfNow(signatures.map(statusOf)),
    getSignaturesForAddress: (address: string, { limit = 1000 }: { limit?: number } = {}) => {
      // A transaction can have several transfers for one address, but its signature is listed
      // once. Transfers on other chains are dropped.
      const signatures = new Set(
        ledger.legs(address).flatMap(({ chain, hash }) => (chain === 'SOL' ? hash : [])),
      )
      return [...signatures].slice(0, limit).map((signature) => ({ signature }))
    },
    getTransaction: (signature: string) => {
      const result = resultOf(signature)
      return result && { meta: { err: JSON.parse(result.failure), fee: result.fee } }
    },
  })

  // Timers don't survive a restart, so transactions that were still pending are scheduled again.
  for (const { hash } of ledger.pending('SOL')) confirmSoon(hash)

  return {
    async give(_chain: string, holder: string, token: string, units: bigint) {
      const owner = address(holder)
      const place = token ? await tokenAccountOf(owner, address(token)) : owner
      // From here on nothing is awaited, so no confirmation can change the account between reading
      // and storing it.
      const account = accounts.raised(holder, token, place, units)
      accounts.put(account)
      // A runtime that hasn't started needs no update, because it loads the stored accounts when
      // it does.
      runtime?.setAccount(account)
    },
    height: now,
    close: next.stop,
  }
}

type Wish = { sigVerify?: boolean; accounts?: { addresses: string[] } }
type Sent = { transaction: Transaction; message: Message }
/**
 * There are three outcomes: success with all changed accounts, a failure during the run with only
 * the payer's account, and a refusal without accounts, which never enters the ledger.
 */
type Trial = {
  failure: string | null
  meta: TransactionMetadata
  /** The changed accounts, after the transaction. */
  accounts: EncodedAccount[]
  /** The spent part of the fee credit. */
  used: bigint
}
type Message = ReturnType<ReturnType<typeof getCompiledTransactionMessageDecoder>['decode']>

const lifetimeOf = (message: Message) => ('lifetimeToken' in message ? message.lifetimeToken : '')

/** Returns the program of the last instruction, which is usually the main one. */
function programOf(message: Message): string {
  const last = 'instructions' in message ? message.instructions.at(-1) : undefined
  // Solana requires programs to be among the static accounts, so lookup tables don't have to be
  // resolved here.
  return (last && message.staticAccounts[last.programAddressIndex]) ?? ''
}
