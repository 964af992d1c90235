import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import type { Instruction } from '@solana/kit'

export const SYSTEM_PROGRAM = '11111111111111111111111111111111'
export const STAKE_PROGRAM = 'Stake11111111111111111111111111111111111111'
export const MEMO_PROGRAM = 'MemoSq4gqABAXKb96qnH8TysNcWxMyWCqXgDLGmfcHr'
/** Creates token accounts. */
export const TOKEN_ACCOUNT_PROGRAM = 'ATokenGPvbdGVxr1b2hvZbsiqW5xWH25efTNsLJA8knL'
export const TOKEN_PROGRAMS = [
  'TokenkegQfeZyiNwAJbNbGKPFXCWuBvf9Ss623VQ5DA',
  'TokenzQdBNbLqP5VEhdkAS6EPFLC1PHnBqCXEpPxuEb',
]

/** The chain's own programs, whose instructions do nothing else than they say. */
const PLAIN_PROGRAMS = [
  SYSTEM_PROGRAM,
  STAKE_PROGRAM,
  ...TOKEN_PROGRAMS,
  TOKEN_ACCOUNT_PROGRAM,
  'ComputeBudget111111111111111111111111111111',
  MEMO_PROGRAM,
]

/**
 * The newer token program passes further accounts on to a program of the token's issuer, including
 * signatures.
 */
const TOKEN_PLACES = 4

/** Whether an instruction does nothing else than it says. */
export function isPlain({ programAddress, accounts = [] }: Instruction): boolean {
  if (TOKEN_PROGRAMS.includes(programAddress)) return accounts.length <= TOKEN_PLACES
  return PLAIN_PROGRAMS.includes(programAddress) || !accounts.length
}

/**
 * Returns the first bytes of these methods and of their second versions, as most programs encode
 * them.
 */
const selectorsOf = (...methods: string[]) =>
  methods
    .flatMap((name) => [name, `${name}_v2`])
    .map((name) => bytesToHex(sha256(utf8ToBytes(`global:${name}`)).slice(0, 8)))

const ROUTES = selectorsOf(
  'route',
  'exact_out_route',
  'shared_accounts_route',
  'shared_accounts_exact_out_route',
)
const SWAPS = selectorsOf('swap', 'swap2', 'two_hop_swap')
const PURCHASES = selectorsOf('buy', 'buy_exact_sol_in', 'buy_exact_quote_in', 'sell')

/**
 * Common methods of known programs. They only use the wallet's token accounts, and pass its
 * signature to no program that the site chooses, so the appended checks cover everything. Other
 * methods could use what the user keeps in the program.
 */
const KNOWN_METHODS: Record<string, string[]> = {
  // Jupiter
  JUP6LkbZbjS1jKKwapdHNy74zcZ3tLUZoi5QNyVTaV4: ROUTES,
  // Raydium
  '675kPX9MHTjS2zt1qfr1NYHuzeLXfQM9H24wFSUt1Mp8': ['09', '0b'],
  CAMMCzo5YL8w4VFF8KVHrK22GGUsp5VTaW7grrKgrWqK: SWAPS,
  CPMMoo8L3F4NbTegBCKVNunggL7H1ZpdTHKxQB5qKP1C: selectorsOf('swap_base_input', 'swap_base_output'),
  LanMV9sAd7wArD4vJFi2qDdfnVhFxYSUg6eADduJ3uj: selectorsOf(
    'buy_exact_in',
    'buy_exact_out',
    'sell_exact_in',
    'sell_exact_out',
  ),
  // Orca
  whirLbMiicVdio4qvUfM5KAg6Ct8VwpYzGff3uctyCc: SWAPS,
  // Meteora
  LBUZKhRxPF3XUpBCjp4YzTKgLccjZhTSDM9YuVaPwxo: SWAPS,
  cpamdpZCGKUy5JxQXB4dcpGPiikHawvSWAd6mEn1sGG: SWAPS,
  dbcij3LWUppWqq96dh6gJWwBifmcGfLSB5D4DuSMaqN: SWAPS,
  // Pump
  '6EF8rrecthR5Dkzon8Nwu78hRvfCKubJ14M5uBEwF6P': PURCHASES,
  pAMMBay6oceH9fJKBRHGP5D4bD4sWpmSwMn52FMfXEA: PURCHASES,
  // Liquid staking: pools such as Jito's, and Marinade
  SPoo1Ku8WFXoNDMHPsrGSTSG1Y47rzgn41SLUNakuHy: ['0e', '10'],
  MarBmsSgKXdrN1egZf5sqe1TMai9K1rChYNDJgjq7aD: selectorsOf('deposit', 'liquid_unstake'),
}

export const isKnownProgram = (program: string) => Object.hasOwn(KNOWN_METHODS, program)

/** Whether the appended checks cover everything that an instruction can take. */
export function isKnown({ programAddress, data = new Uint8Array() }: Instruction): boolean {
  const hex = bytesToHex(Uint8Array.from(data))
  return (
    isKnownProgram(programAddress) &&
    !!KNOWN_METHODS[programAddress]?.some((method) => hex.startsWith(method))
  )
}
