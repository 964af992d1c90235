import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { base58 } from '@scure/base'
import { type Instruction, isWritableRole } from '@solana/kit'
import {
  bytesOf,
  isPlain,
  PLAIN_PROGRAMS,
  readAccounts,
  readDecimals,
  type SeenAccount,
  type Touched,
  tokenAccount,
} from './solanaTrial'

/** Accounts that a node shows at once. */
const MOST_AT_ONCE = 100

/** Some exchanges count there how much somebody has traded. Accounts begin with a hash of their kind's name. */
const COUNTERS = ['account:UserVolumeAccumulator'].map((kind) =>
  bytesToHex(sha256(utf8ToBytes(kind)).slice(0, 8)),
)

/**
 * What a wallet keeps at other programs, of all that a transaction names: accounts there that name the
 * wallet, such as a deposit, and tokens of which there is one, which stand for a position. With the
 * wallet's signature a program can have it paid out, to whomever it likes.
 */
export async function keptThings(
  node: string,
  wallet: string,
  instructions: readonly Instruction[],
) {
  const named = instructions.flatMap(({ accounts = [] }) => accounts)
  const addresses = [...new Set<string>(named.map(({ address }) => address))]
  const writable = new Set<string>(
    named.filter(({ role }) => isWritableRole(role)).map(({ address }) => address),
  )
  const accounts = new Map<string, SeenAccount>()
  for (let start = 0; start < addresses.length; start += MOST_AT_ONCE) {
    const some = addresses.slice(start, start + MOST_AT_ONCE)
    const found = await readAccounts(node, some)
    for (const [index, name] of some.entries()) accounts.set(name, found[index] ?? null)
  }

  const [deposits, tokens] = [new Map<string, string>(), new Map<string, string>()]
  for (const [name, account] of accounts) {
    if (!account || account.executable) continue
    const token = tokenAccount(account)
    if (token?.owner === wallet && token.amount === 1n) tokens.set(name, token.mint)
    if (!token && writable.has(name) && namesIt(bytesOf(account), wallet))
      deposits.set(name, account.owner)
  }
  const mints = [...new Set(tokens.values())]
  const decimals = await readDecimals(node, mints)
  const single = mints.filter((mint) => !decimals.get(mint))
  const positions = [...tokens].filter(([, mint]) => single.includes(mint))

  return {
    deposits,
    positions: new Map(positions),
    /** Whether another program could have it paid out than the one that keeps it. */
    isWithinReach: instructions
      .filter((instruction) => !isPlain(instruction, [wallet]))
      .some(({ programAddress, accounts: given = [] }) => {
        const others = given
          .map(({ address }) => address)
          .filter((one) => accounts.get(one)?.executable && one !== programAddress)
        return given.some(({ address }) => {
          const keeper = deposits.get(address)
          const isPosition = positions.some(([name]) => name === address)
          return others.some(
            (one) => one === keeper || (isPosition && !PLAIN_PROGRAMS.includes(one)),
          )
        })
      }),
  }
}

function namesIt(bytes: Uint8Array, wallet: string): boolean {
  const text = bytesToHex(bytes)
  return !COUNTERS.includes(text.slice(0, 16)) && text.includes(bytesToHex(base58.decode(wallet)))
}

const KEY = 32
/** So many zeros are a number's; a key has hardly any. */
const MOST_ZEROS = 4

/** What could be somebody's key in an instruction, as hexadecimal digits. */
function keysIn({ data = new Uint8Array() }: Instruction): string[] {
  const bytes = Uint8Array.from(data)
  return Array.from({ length: Math.max(0, bytes.length - KEY + 1) }, (_, start) =>
    bytes.subarray(start, start + KEY),
  )
    .filter((key) => key.filter((byte) => byte === 0).length <= MOST_ZEROS)
    .filter((key) => key.some((byte) => byte < 32 || byte > 126)) // no text
    .map(bytesToHex)
}

/**
 * Whether a deposit or a collectible names somebody from now on whom the transaction brings along: that is
 * how programs let others take it later.
 */
export function namesOthers(
  instructions: readonly Instruction[],
  touched: Touched[],
  wallet: string,
): boolean {
  const kept = touched.filter(
    ({ before }) =>
      before && !PLAIN_PROGRAMS.includes(before.owner) && namesIt(bytesOf(before), wallet),
  )
  const keys = kept.length ? instructions.flatMap(keysIn) : []
  return kept.some(({ before, after }) => {
    const [old = '', now = ''] = [before, after].map((account) => bytesToHex(bytesOf(account)))
    return keys.some((key) => now.includes(key) && !old.includes(key))
  })
}
