import type { Approval } from '../../../workers/chains/assets'
import { Tokens } from '../../api/wallet'
import { addressWord } from '../../chains/addressWord'
import { isGenuine, plainName } from '../../chains/isGenuine'
import { stablecoinAt } from '../../chains/stablecoinAt'
import { normalAddress } from '../../chains/tokenKeys'
import { nodes } from '../../platform/settings'
import { readFacts } from '../../wallet/addToken/tokenDetails'
import { evmRpcCall } from '../../wallet/evmRpc'
import { fetchJson } from '../../wallet/fetchJson'
import { findNetwork, isEvmNetwork } from '../../wallet/pickers/customNetworks'

const DECIMALS = '0x313ce567'
const SYMBOL = '0x95d89b41'
const TOTAL_SUPPLY = '0x18160ddd'
const BALANCE_OF = '0x70a08231'
const TIMEOUT_MS = 8000

const askTron = <Answer>(method: string, params: object) =>
  fetchJson<Answer>(`${nodes.tron}/wallet/${method}`, {
    body: { ...params, visible: true },
    timeoutMs: TIMEOUT_MS,
  })

/** Returns the result without 0x, or an empty string if the contract lacks the method. */
async function read(chain: string, token: string, data: string): Promise<string> {
  try {
    if (chain === 'TRX') {
      const call = { owner_address: token, contract_address: token, data: data.slice(2) }
      type Answer = { constant_result?: string[] }
      return (await askTron<Answer>('triggerconstantcontract', call)).constant_result?.[0] ?? ''
    }
    const call = [{ to: token, data }, 'latest']
    const answer = await evmRpcCall<string>(chain, 'eth_call', call, TIMEOUT_MS)
    return /^0x([0-9a-f]*)$/i.exec(answer)?.[1] ?? ''
  } catch {
    return ''
  }
}

/** Decodes printable ASCII. Other characters could imitate the name of another token. */
export function hexUtf8(hex: string): string {
  const bytes = (hex.match(/../g) ?? []).map((pair) => Number.parseInt(pair, 16))
  return String.fromCharCode(...bytes.filter((byte) => byte >= 32 && byte <= 126)).trim()
}

/** Decodes a string, or the 32 bytes that older tokens return. */
function symbolOf(digits: string): string {
  const length = Number(`0x${digits.slice(64, 128) || '0'}`)
  const text = digits.length >= 192 ? hexUtf8(digits.slice(128, 128 + length * 2)) : ''
  const symbol = text || (digits.length >= 64 ? hexUtf8(digits.slice(0, 64)) : '')
  // Reject spaces, because several words could look like an amount.
  return /^\S{1,16}$/.test(symbol) ? symbol : ''
}

type TokenMeta = { symbol: string; decimals: number }

/**
 * Reads a token's symbol and decimals. Without decimals, it counts base units: some markets treat
 * an NFT as a token with its ID as the amount, which would otherwise look tiny.
 */
export async function ercMeta(chain: string, token: string): Promise<TokenMeta> {
  const [decimals, symbol] = await Promise.all([
    read(chain, token, DECIMALS),
    read(chain, token, SYMBOL),
  ])
  const count = Number(`0x${decimals || 0}`)
  return { symbol: symbolOf(symbol), decimals: count <= 255 ? count : 0 }
}

export type TokenFacts = TokenMeta & {
  isVerified: boolean
  /** Whether the name belongs to another, known token. */
  hasFakeName?: boolean
}

/** Decimals of native coins that are not in the network's record. */
const COIN_DECIMALS: Readonly<Record<string, number>> = { SOL: 9, SUI: 9, TRX: 6 }

/** Returns the name and decimals of a token, and whether it is a listed one. */
export async function tokenFacts(chain: string, token?: string): Promise<TokenFacts> {
  if (!token) {
    const symbol = findNetwork(chain)?.native ?? chain
    return { symbol, decimals: COIN_DECIMALS[chain] ?? 18, isVerified: true }
  }
  const known = stablecoinAt(token)
  if (known) return { symbol: known.symbol, decimals: known.decimals, isVerified: true }
  // Without the list, all other tokens count as unverified.
  const { list = [] } = await Tokens.list(chain).catch(() => ({ list: [] }))
  const listed = list.find(
    ({ address, verified, symbol }) =>
      normalAddress(address) === normalAddress(token) &&
      isGenuine({ chain, symbol, token, verified }),
  )
  if (listed) return { symbol: listed.symbol, decimals: listed.decimals ?? 18, isVerified: true }
  const facts = isEvmNetwork(chain)
    ? await ercMeta(chain, token)
    : await Tokens.resolve(chain, token).then(readFacts, () => null)
  const { symbol = '', decimals } = facts ?? {}
  const name = plainName(symbol)
  const hasFakeName =
    !!name &&
    (!isGenuine({ chain, symbol, token }) || list.some((known) => plainName(known.symbol) === name))
  return { symbol, decimals: Number(decimals ?? 0), isVerified: false, hasFakeName }
}

export async function ercTotalSupply(chain: string, token: string): Promise<bigint | null> {
  const digits = await read(chain, token, TOTAL_SUPPLY)
  return digits ? BigInt(`0x${digits.slice(0, 64)}`) : null
}

/** Code of externally owned accounts: empty, or a delegation. */
const PERSONAL_ACCOUNT_CODE = /^0x(ef0100.*)?$/i

async function isPerson(chain: string, address: string): Promise<boolean> {
  if (chain === 'TRX') {
    return (await askTron<{ type?: string }>('getaccount', { address })).type !== 'Contract'
  }
  return PERSONAL_ACCOUNT_CODE.test(
    await evmRpcCall(chain, 'eth_getCode', [address, 'latest'], TIMEOUT_MS),
  )
}

/**
 * Whether a limited approval is as dangerous as an unlimited one: for half of the balance or more,
 * or for a person's address, since honest sites name contracts. An unknown balance counts as
 * covered. With `once`, the approval is a one-time payment, which may go to a person.
 */
export async function coversMost(
  chain: string,
  { token = '', units, spender }: Approval,
  owner?: string,
  isOneTime = false,
): Promise<boolean> {
  if (!owner || !(isEvmNetwork(chain) || chain === 'TRX')) return true
  const [balance, isToPerson] = await Promise.all([
    read(chain, token, BALANCE_OF + addressWord(owner).toString(16).padStart(64, '0')),
    isOneTime ? false : isPerson(chain, spender).catch(() => true),
  ])
  return !balance || isToPerson || 2n * BigInt(units) >= BigInt(`0x${balance}`)
}
