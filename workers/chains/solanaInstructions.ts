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
  GIVES_ACCOUNT,
  type SolanaOutcome,
  tokenOrNative,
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
type PlainInstruction = {
  programAddress: Address
  addresses: (string | undefined)[]
  data: Uint8Array
}

const withoutLookups = ({
  programAddress,
  accounts = [],
  data = new Uint8Array(),
}: Instruction): PlainInstruction => ({
  programAddress,
  addresses: accounts.map((account: AccountMeta) =>
    'lookupTableAddress' in account ? undefined : account.address,
  ),
  data: Uint8Array.from(data),
})

const unitsAt = ({ data }: PlainInstruction, offset: number) =>
  new DataView(data.buffer).getBigUint64(offset, true)
const kindOf = ({ data }: PlainInstruction) => new DataView(data.buffer).getUint32(0, true)

/** Owner and token of a token account. */
type TokenHolding = { holder: string; mint: string }

export type DecodedEffects = Pick<SolanaOutcome, 'lost' | 'recipients' | 'approvals' | 'risks'>

/**
 * Decodes what the plain instructions of a transaction do to a wallet. A node can hide that from a
 * simulation, but not from the decoder. `mints` and `holders` may come from elsewhere, and help to
 * recognize token accounts. Unknown accounts count as the recipient.
 */
export async function readInstructions(
  instructions: readonly Instruction[],
  wallet: string,
  { mints = [], holders = [] }: { mints?: Iterable<string>; holders?: Iterable<string> },
): Promise<DecodedEffects> {
  const effects: DecodedEffects = {
    lost: new Map(),
    recipients: new Set(),
    approvals: [],
    risks: new Set(),
  }
  const plainInstructions = instructions.map(withoutLookups)
  const accounts = await knownAccounts([...mints], [wallet, ...holders])

  function move(from: string, to: string | undefined, units: bigint, mint: string) {
    const lose = (amount: bigint) => effects.lost.set(mint, (effects.lost.get(mint) ?? 0n) + amount)
    const known = to ? accounts.get(to) : undefined
    // SOL in the account of another token can be locked there.
    const holder = known && (mint !== WRAPPED_SOL || known.mint === mint) ? known.holder : to
    if (from === wallet) lose(units)
    if (holder === wallet) lose(-units)
    else if (holder && from === wallet) effects.recipients.add(holder)
  }

  function readSystemInstruction(instruction: PlainInstruction) {
    const [first = '', second] = instruction.addresses
    const kind = kindOf(instruction)
    const isTransfer = [SystemInstruction.TransferSol, SystemInstruction.CreateAccount].includes(
      kind,
    )
    // A program could take over a wallet without a balance, together with everything that it
    // receives later.
    if (kind === SystemInstruction.CreateAccount && second === wallet)
      effects.risks.add(GIVES_WALLET)
    // Read the amount from the start of the data, because the chain accepts surplus bytes at the
    // end.
    if (isTransfer) move(first, second, unitsAt(instruction, 4), WRAPPED_SOL)
    else if (kind === SystemInstruction.CreateAccountWithSeed)
      move(
        first,
        second,
        unitsAt(instruction, SEED_AT + Number(unitsAt(instruction, SEED_AT - 8))),
        WRAPPED_SOL,
      )
    else if (first === wallet) effects.risks.add(GIVES_WALLET)
    else if (instruction.addresses.includes(wallet) && !HARMLESS_TO_COINS.includes(kind))
      effects.risks.add(UNKNOWN_RESULT)
  }

  function readTokenInstruction(instruction: PlainInstruction) {
    const [first = '', second = '', third = ''] = instruction.addresses
    const [kind = -1, , hasNew] = instruction.data
    const { holder = '', mint } = accounts.get(first) ?? {}
    // Accounts that others let the wallet use, or that it shares, count as its own.
    const isSigned = instruction.addresses.includes(wallet)
    /** The instruction fails unless the account holds `expectedMint`. */
    const pay = (to?: string, expectedMint = mint) => {
      if (expectedMint) move(isSigned ? wallet : holder, to, unitsAt(instruction, 1), expectedMint)
      else if (isSigned) effects.risks.add(UNKNOWN_RESULT)
    }
    // This counts even if a later instruction ends the approval: until then, programs can use it.
    const allow = (spender: string, expectedMint = mint) => {
      effects.risks.add(expectedMint ? GIVES_TOKENS : UNKNOWN_RESULT)
      if (expectedMint)
        effects.approvals.push({
          token: tokenOrNative(expectedMint),
          spender,
          units: String(unitsAt(instruction, 1)),
        })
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
        return void effects.risks.add(UNKNOWN_RESULT)
      case TokenInstruction.MintTo:
      case TokenInstruction.MintToChecked:
        // New units of a token that the wallet issues reduce the value of the others.
        if (accounts.get(second)?.holder !== wallet) effects.risks.add(TAKES_KEPT)
        return
      case TokenInstruction.SetAuthority:
        if (hasNew && addressAt(instruction, 3) !== wallet) effects.risks.add(GIVES_ACCOUNT)
        return
      default:
        effects.risks.add(UNKNOWN_RESULT)
    }
  }

  let withdrawnStake = 0n
  function readStakeInstruction(instruction: PlainInstruction) {
    const kind = kindOf(instruction)
    if (kind === TAKE_STAKE_BACK && instruction.addresses[1] === wallet)
      withdrawnStake += unitsAt(instruction, 4)
    else if (!HARMLESS_TO_STAKES.includes(kind)) effects.risks.add(USES_STAKE)
  }

  let createdAccounts = 0
  for (const [index, instruction] of plainInstructions.entries()) {
    const { programAddress, addresses, data } = instruction
    // An account can be closed and created again for another owner, so this is valid only from here
    // on.
    const created = createdAccount(plainInstructions.slice(index))
    if (created) accounts.set(...created)
    if (programAddress === SYSTEM_PROGRAM) readSystemInstruction(instruction)
    if (TOKEN_PROGRAMS.includes(programAddress)) readTokenInstruction(instruction)
    // With a 1, the instruction creates an account only if it is missing. The simulation shows whether
    // it is. Several owners could close their accounts right before, to get paid for new ones.
    const isNewAccount = programAddress === TOKEN_ACCOUNT_PROGRAM && addresses[2] !== wallet
    if (isNewAccount && (data[0] !== 1 || createdAccounts++ > 0))
      move(addresses[0] ?? '', undefined, TOKEN_ACCOUNT_RENT, WRAPPED_SOL)
    if (programAddress === STAKE_PROGRAM && addresses.includes(wallet))
      readStakeInstruction(instruction)
  }
  // A withdrawn stake could otherwise hide a loss of the same size.
  const hasNoLosses =
    instructions.every(isPlain) &&
    !effects.approvals.length &&
    [...effects.lost.values()].every((units) => units <= 0n)
  if (withdrawnStake && !hasNoLosses) effects.risks.add(USES_STAKE)
  else if (withdrawnStake)
    effects.lost.set(WRAPPED_SOL, (effects.lost.get(WRAPPED_SOL) ?? 0n) - withdrawnStake)
  return effects
}

const addressAt = ({ data }: PlainInstruction, offset: number) =>
  base58.encode(data.slice(offset, offset + 32))

/** Calculates the addresses where these owners hold these tokens. */
async function knownAccounts(
  mints: string[],
  holders: string[],
): Promise<Map<string, TokenHolding>> {
  const known = [...new Set([WRAPPED_SOL, ...mints])].flatMap((mint) =>
    holders.flatMap((holder) => TOKEN_PROGRAMS.map((program) => ({ holder, mint, program }))),
  )
  const entries = known.map(async ({ holder, mint, program }) => {
    const seeds = { owner: address(holder), mint: address(mint), tokenProgram: address(program) }
    return [(await findAssociatedTokenPda(seeds))[0], { holder, mint }] as const
  })
  return new Map<string, TokenHolding>(await Promise.all(entries))
}

const CREATING = [SystemInstruction.CreateAccount, SystemInstruction.CreateAccountWithSeed]

/** Returns the token account that the first instruction creates, and its owner. */
function createdAccount([first, ...next]: PlainInstruction[]): [string, TokenHolding] | undefined {
  if (!first) return undefined
  if (first.programAddress === SYSTEM_PROGRAM && CREATING.includes(kindOf(first))) {
    const initialization = next.findIndex(({ addresses }) => addresses[0] === first.addresses[1])
    return initialization < 0
      ? undefined
      : createdAccount(next.slice(initialization, initialization + 1))
  }
  const [account, mint, owner] = first.addresses
  const [kind] = first.data
  if (!TOKEN_PROGRAMS.includes(first.programAddress) || !account || !mint) return undefined
  if (kind === TokenInstruction.InitializeAccount && owner)
    return [account, { holder: owner, mint }]
  return kind === TokenInstruction.InitializeAccount2 ||
    kind === TokenInstruction.InitializeAccount3
    ? [account, { holder: addressAt(first, 1), mint }]
    : undefined
}

/** Whether the decoded instructions stay within the terms. */
export async function staysWithinTerms(
  instructions: readonly Instruction[],
  wallet: string,
  mints: string[],
  /** For each token. A negative amount is the least that has to be gained. */
  maxLoss: (mint: string) => bigint,
): Promise<boolean> {
  const { lost, approvals, risks } = await readInstructions(instructions, wallet, { mints })
  // The approval of the swap counts as its payment.
  risks.delete(GIVES_TOKENS)
  for (const { token = WRAPPED_SOL, units } of approvals) {
    lost.set(token, (lost.get(token) ?? 0n) + BigInt(units))
  }
  const isWithinLimits = [...mints, ...lost.keys()].every(
    (mint) => (lost.get(mint) ?? 0n) <= maxLoss(mint),
  )
  return !risks.size && isWithinLimits
}
