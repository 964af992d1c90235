import { base58 } from '@scure/base'
import { type AccountMeta, type Address, address, type Instruction } from '@solana/kit'
import { SystemInstruction } from '@solana-program/system'
import { findAssociatedTokenPda, TokenInstruction } from '@solana-program/token'
import { GIVES_TOKENS, GIVES_WALLET, TAKES_KEPT, UNKNOWN_RESULT } from './simulationResult'
import {
  isPlain,
  STAKE_PROGRAM,
  SYSTEM_PROGRAM,
  TOKEN_ACCOUNT_PROGRAM,
  TOKEN_PROGRAMS,
} from './solanaPrograms'
import {
  coinOr,
  GIVES_ACCOUNT,
  type SolanaOutcome,
  USES_STAKE,
  WRAPPED_SOL,
} from './solanaSimulation'

/** With the wallet's signature, but not on the wallet itself, they take nothing. */
const HARMLESS_TO_COINS = [
  SystemInstruction.AdvanceNonceAccount,
  SystemInstruction.InitializeNonceAccount,
]
const HARMLESS_TO_TOKENS = [
  TokenInstruction.InitializeAccount,
  TokenInstruction.InitializeAccount2,
  TokenInstruction.InitializeAccount3,
  TokenInstruction.InitializeImmutableOwner,
  TokenInstruction.GetAccountDataSize,
  TokenInstruction.SyncNative,
  TokenInstruction.Revoke,
]
/** To begin a stake, to have it work, and to end that; to divide it, and to join what is the same person's. */
const HARMLESS_TO_STAKES = [0, 9, 2, 5, 3, 7]
const TAKE_STAKE_BACK = 4

/** Behind the instruction's number, an address and the seed's length. */
const SEED_AT = 44
/** In lamports: what lies in an account for tokens, beside them. */
const TOKEN_ACCOUNT_RENT = 2_039_280n

/** An instruction as it stands there: no account of a lookup table, which is known from the node alone. */
type Words = { programAddress: Address; places: (string | undefined)[]; data: Uint8Array }

const wordsOf = ({
  programAddress,
  accounts = [],
  data = new Uint8Array(),
}: Instruction): Words => ({
  programAddress,
  places: accounts.map((account: AccountMeta) =>
    'lookupTableAddress' in account ? undefined : account.address,
  ),
  data: Uint8Array.from(data),
})

const unitsAt = ({ data }: Words, place: number) =>
  new DataView(data.buffer).getBigUint64(place, true)
const kindOf = ({ data }: Words) => new DataView(data.buffer).getUint32(0, true)

/** Of an account for tokens: whose it is, and what lies in it. */
type Held = { holder: string; mint: string }

export type Said = Pick<SolanaOutcome, 'lost' | 'recipients' | 'rights' | 'risks'>

/**
 * What a transaction's plain instructions do to a wallet by their own words: a node can hide that from a
 * trial, but not from whoever reads it. Others may have named the `mints` and `holders` by which accounts
 * are known. Where none fits, nobody can tell what is taken, or the account itself is who gets it.
 */
export async function readInstructions(
  instructions: readonly Instruction[],
  wallet: string,
  { mints = [], holders = [] }: { mints?: Iterable<string>; holders?: Iterable<string> },
): Promise<Said> {
  const said: Said = { lost: new Map(), recipients: new Set(), rights: [], risks: new Set() }
  const words = instructions.map(wordsOf)
  const accounts = await knownAccounts([...mints], [wallet, ...holders])

  function move(from: string, to: string | undefined, units: bigint, mint: string) {
    const lose = (more: bigint) => said.lost.set(mint, (said.lost.get(mint) ?? 0n) + more)
    const known = to ? accounts.get(to) : undefined
    // Coins beside tokens can be locked in with them.
    const holder = known && (mint !== WRAPPED_SOL || known.mint === mint) ? known.holder : to
    if (from === wallet) lose(units)
    if (holder === wallet) lose(-units)
    else if (holder && from === wallet) said.recipients.add(holder)
  }

  function readCoins(one: Words) {
    const [first = '', second] = one.places
    const kind = kindOf(one)
    const isUsual = [SystemInstruction.TransferSol, SystemInstruction.CreateAccount].includes(kind)
    // A wallet without coins could become a program's account, and all that comes later that program's.
    if (kind === SystemInstruction.CreateAccount && second === wallet) said.risks.add(GIVES_WALLET)
    // Counted from the end of the data, the amount could be anything: the chain lets more bytes follow.
    if (isUsual) move(first, second, unitsAt(one, 4), WRAPPED_SOL)
    else if (kind === SystemInstruction.CreateAccountWithSeed)
      move(first, second, unitsAt(one, SEED_AT + Number(unitsAt(one, SEED_AT - 8))), WRAPPED_SOL)
    else if (first === wallet) said.risks.add(GIVES_WALLET)
    else if (one.places.includes(wallet) && !HARMLESS_TO_COINS.includes(kind))
      said.risks.add(UNKNOWN_RESULT)
  }

  function readTokens(one: Words) {
    const [first = '', second = '', third = ''] = one.places
    const [kind = -1, , hasNew] = one.data
    const { holder = '', mint } = accounts.get(first) ?? {}
    // What others let it spend, or keep together with it, counts like its own.
    const isSigned = one.places.includes(wallet)
    /** `named` is the mint, where the instruction fails for any other. */
    const pay = (to?: string, named = mint) => {
      if (named) move(isSigned ? wallet : holder, to, unitsAt(one, 1), named)
      else if (isSigned) said.risks.add(UNKNOWN_RESULT)
    }
    // Even if it ends at once: until then, others may use it.
    const allow = (spender: string, named = mint) => {
      said.risks.add(named ? GIVES_TOKENS : UNKNOWN_RESULT)
      if (named) said.rights.push({ token: coinOr(named), spender, units: String(unitsAt(one, 1)) })
    }
    switch (kind) {
      case TokenInstruction.Transfer:
        return pay(second, mint ?? accounts.get(second)?.mint)
      case TokenInstruction.TransferChecked:
        return pay(third, second)
      case TokenInstruction.Burn:
        return pay()
      case TokenInstruction.BurnChecked:
        return pay(undefined, second)
    }
    if (!isSigned || HARMLESS_TO_TOKENS.includes(kind)) return
    switch (kind) {
      case TokenInstruction.Approve:
        return allow(second)
      case TokenInstruction.ApproveChecked:
        return allow(third, second)
      case TokenInstruction.CloseAccount:
        if (second === wallet) return
        // Wrapped coins go with their account.
        if (mint && mint !== WRAPPED_SOL)
          return move(wallet, second, TOKEN_ACCOUNT_RENT, WRAPPED_SOL)
        return void said.risks.add(UNKNOWN_RESULT)
      case TokenInstruction.MintTo:
      case TokenInstruction.MintToChecked:
        // Whoever gets new ones of the wallet's own token takes from the worth of all others.
        if (accounts.get(second)?.holder !== wallet) said.risks.add(TAKES_KEPT)
        return
      case TokenInstruction.SetAuthority:
        if (hasNew && addressAt(one, 3) !== wallet) said.risks.add(GIVES_ACCOUNT)
        return
      default:
        said.risks.add(UNKNOWN_RESULT)
    }
  }

  let freed = 0n
  function readStake(one: Words) {
    const kind = kindOf(one)
    if (kind === TAKE_STAKE_BACK && one.places[1] === wallet) freed += unitsAt(one, 4)
    else if (!HARMLESS_TO_STAKES.includes(kind)) said.risks.add(USES_STAKE)
  }

  let opened = 0
  for (const [index, one] of words.entries()) {
    const { programAddress, places, data } = one
    // Somebody could close such an account and make it anew for another holder: what is said of it holds
    // from here on alone.
    const made = madeAccount(words.slice(index))
    if (made) accounts.set(...made)
    if (programAddress === SYSTEM_PROGRAM) readCoins(one)
    if (TOKEN_PROGRAMS.includes(programAddress)) readTokens(one)
    // With a 1 it opens the account only where there is none, as the trial tells. Of many, though, their
    // owner could close those again right before it counts, and keep what the new ones cost.
    const opens = programAddress === TOKEN_ACCOUNT_PROGRAM && places[2] !== wallet
    if (opens && (data[0] !== 1 || opened++ > 0))
      move(places[0] ?? '', undefined, TOKEN_ACCOUNT_RENT, WRAPPED_SOL)
    if (programAddress === STAKE_PROGRAM && places.includes(wallet)) readStake(one)
  }
  // Beside anything that is given, one's own coins would look like its price.
  const givesNothing =
    instructions.every(isPlain) &&
    !said.rights.length &&
    [...said.lost.values()].every((units) => units <= 0n)
  if (freed && !givesNothing) said.risks.add(USES_STAKE)
  else if (freed) said.lost.set(WRAPPED_SOL, (said.lost.get(WRAPPED_SOL) ?? 0n) - freed)
  return said
}

const addressAt = ({ data }: Words, place: number) => base58.encode(data.slice(place, place + 32))

/** Where these holders keep these tokens, as follows from their addresses alone. */
async function knownAccounts(mints: string[], holders: string[]): Promise<Map<string, Held>> {
  const known = [...new Set([WRAPPED_SOL, ...mints])].flatMap((mint) =>
    holders.flatMap((holder) => TOKEN_PROGRAMS.map((program) => ({ holder, mint, program }))),
  )
  const places = known.map(async ({ holder, mint, program }) => {
    const seeds = { owner: address(holder), mint: address(mint), tokenProgram: address(program) }
    return [(await findAssociatedTokenPda(seeds))[0], { holder, mint }] as const
  })
  return new Map<string, Held>(await Promise.all(places))
}

const CREATING = [SystemInstruction.CreateAccount, SystemInstruction.CreateAccountWithSeed]

/** An account for tokens that the first of these makes, and for whom it is. */
function madeAccount([one, ...next]: Words[]): [string, Held] | undefined {
  if (!one) return undefined
  if (one.programAddress === SYSTEM_PROGRAM && CREATING.includes(kindOf(one))) {
    const user = next.findIndex(({ places }) => places[0] === one.places[1])
    return user < 0 ? undefined : madeAccount(next.slice(user, user + 1))
  }
  const [place, mint, owner] = one.places
  const [kind] = one.data
  if (!TOKEN_PROGRAMS.includes(one.programAddress) || !place || !mint) return undefined
  if (kind === TokenInstruction.InitializeAccount && owner) return [place, { holder: owner, mint }]
  return kind === TokenInstruction.InitializeAccount2 ||
    kind === TokenInstruction.InitializeAccount3
    ? [place, { holder: addressAt(one, 1), mint }]
    : undefined
}

/** Whether a transaction keeps to what its owner agreed to, as far as its own words tell. */
export async function staysWithinTerms(
  instructions: readonly Instruction[],
  wallet: string,
  mints: string[],
  /** Of each token; below zero where some has to come. */
  most: (mint: string) => bigint,
): Promise<boolean> {
  const { lost, rights, risks } = await readInstructions(instructions, wallet, { mints })
  // Whoever may take the price is paid by that.
  risks.delete(GIVES_TOKENS)
  for (const { token = WRAPPED_SOL, units } of rights) {
    lost.set(token, (lost.get(token) ?? 0n) + BigInt(units))
  }
  const keepsTo = [...mints, ...lost.keys()].every((mint) => (lost.get(mint) ?? 0n) <= most(mint))
  return !risks.size && keepsTo
}
