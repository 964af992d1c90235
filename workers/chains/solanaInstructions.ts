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

/**
 * These take nothing, even with the wallet's signature, unless they are applied to the wallet
 * itself.
 */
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
/** Initialize, delegate, deactivate, split and merge. */
const HARMLESS_TO_STAKES = [0, 9, 2, 5, 3, 7]
const TAKE_STAKE_BACK = 4

/** Comes after the instruction's number, an address and the length of the seed. */
const SEED_AT = 44
/** In lamports. The minimum balance of a token account. */
const TOKEN_ACCOUNT_RENT = 2_039_280n

/** An instruction without the accounts from lookup tables, which only the node knows. */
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

/** Owner and token of a token account. */
type Held = { holder: string; mint: string }

export type Said = Pick<SolanaOutcome, 'lost' | 'recipients' | 'approvals' | 'risks'>

/**
 * Decodes what the plain instructions of a transaction do to a wallet. A node can hide that from a
 * simulation, but not from the decoder. `mints` and `holders` may come from elsewhere, and help to
 * recognize token accounts. Unknown accounts count as the recipient.
 */
export async function readInstructions(
  instructions: readonly Instruction[],
  wallet: string,
  { mints = [], holders = [] }: { mints?: Iterable<string>; holders?: Iterable<string> },
): Promise<Said> {
  const said: Said = { lost: new Map(), recipients: new Set(), approvals: [], risks: new Set() }
  const words = instructions.map(wordsOf)
  const accounts = await knownAccounts([...mints], [wallet, ...holders])

  function move(from: string, to: string | undefined, units: bigint, mint: string) {
    const lose = (more: bigint) => said.lost.set(mint, (said.lost.get(mint) ?? 0n) + more)
    const known = to ? accounts.get(to) : undefined
    // SOL in the account of another token can be locked there.
    const holder = known && (mint !== WRAPPED_SOL || known.mint === mint) ? known.holder : to
    if (from === wallet) lose(units)
    if (holder === wallet) lose(-units)
    else if (holder && from === wallet) said.recipients.add(holder)
  }

  function readCoins(one: Words) {
    const [first = '', second] = one.places
    const kind = kindOf(one)
    const isUsual = [SystemInstruction.TransferSol, SystemInstruction.CreateAccount].includes(kind)
    // A program could take over a wallet without a balance, together with everything that it
    // receives later.
    if (kind === SystemInstruction.CreateAccount && second === wallet) said.risks.add(GIVES_WALLET)
    // Read the amount from the start of the data, because the chain accepts surplus bytes at the
    // end.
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
    // Accounts that others let the wallet use, or that it shares, count as its own.
    const isSigned = one.places.includes(wallet)
    /** The instruction fails unless the account holds the token `named`. */
    const pay = (to?: string, named = mint) => {
      if (named) move(isSigned ? wallet : holder, to, unitsAt(one, 1), named)
      else if (isSigned) said.risks.add(UNKNOWN_RESULT)
    }
    // This counts even if a later instruction ends the approval: until then, programs can use it.
    const allow = (spender: string, named = mint) => {
      said.risks.add(named ? GIVES_TOKENS : UNKNOWN_RESULT)
      if (named)
        said.approvals.push({ token: coinOr(named), spender, units: String(unitsAt(one, 1)) })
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
        // Wrapped SOL leaves together with its account.
        if (mint && mint !== WRAPPED_SOL)
          return move(wallet, second, TOKEN_ACCOUNT_RENT, WRAPPED_SOL)
        return void said.risks.add(UNKNOWN_RESULT)
      case TokenInstruction.MintTo:
      case TokenInstruction.MintToChecked:
        // New units of a token that the wallet issues reduce the value of the others.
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
    // An account can be closed and created again for another owner, so this is valid only from here
    // on.
    const made = madeAccount(words.slice(index))
    if (made) accounts.set(...made)
    if (programAddress === SYSTEM_PROGRAM) readCoins(one)
    if (TOKEN_PROGRAMS.includes(programAddress)) readTokens(one)
    // With a 1, the instruction creates an account only if it is missing. The simulation shows
    // whether it is. Several owners could close their accounts right before, to get paid for new
    // ones.
    const opens = programAddress === TOKEN_ACCOUNT_PROGRAM && places[2] !== wallet
    if (opens && (data[0] !== 1 || opened++ > 0))
      move(places[0] ?? '', undefined, TOKEN_ACCOUNT_RENT, WRAPPED_SOL)
    if (programAddress === STAKE_PROGRAM && places.includes(wallet)) readStake(one)
  }
  // A withdrawn stake could otherwise hide a loss of the same size.
  const givesNothing =
    instructions.every(isPlain) &&
    !said.approvals.length &&
    [...said.lost.values()].every((units) => units <= 0n)
  if (freed && !givesNothing) said.risks.add(USES_STAKE)
  else if (freed) said.lost.set(WRAPPED_SOL, (said.lost.get(WRAPPED_SOL) ?? 0n) - freed)
  return said
}

const addressAt = ({ data }: Words, place: number) => base58.encode(data.slice(place, place + 32))

/** Calculates the addresses where these owners hold these tokens. */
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

/** Returns the token account that the first instruction creates, and its owner. */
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

/** Whether the decoded instructions stay within the terms. */
export async function staysWithinTerms(
  instructions: readonly Instruction[],
  wallet: string,
  mints: string[],
  /** For each token. A negative amount is the least that has to be gained. */
  most: (mint: string) => bigint,
): Promise<boolean> {
  const { lost, approvals, risks } = await readInstructions(instructions, wallet, { mints })
  // The approval of the swap counts as its payment.
  risks.delete(GIVES_TOKENS)
  for (const { token = WRAPPED_SOL, units } of approvals) {
    lost.set(token, (lost.get(token) ?? 0n) + BigInt(units))
  }
  const keepsTo = [...mints, ...lost.keys()].every((mint) => (lost.get(mint) ?? 0n) <= most(mint))
  return !risks.size && keepsTo
}
