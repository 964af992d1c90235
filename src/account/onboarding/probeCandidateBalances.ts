/*
 * Looks up the balance and the past of each address and adds them to the candidate. The family
 * decides the path: Solana asks two nodes in turn by JSON-RPC, Bitcoin asks one REST service, and
 * other chains get the `unknown` finding without a request. Failures become `unknown` inside these
 * paths, so one unreachable node can't reject the whole batch.
 */
import type { WalletAddress } from '../../api/account'
import { nodes } from '../../platform/settings'
import { fetchJson, jsonRpc } from '../../wallet/fetchJson'
import { type ImportCandidate, isBitcoin } from './importCandidate'

/**
 * Applies to a single request. A Solana address can take twice as long, because the second node is
 * tried after the first has failed.
 */
const REQUEST_MS = 3_000
const TOKEN_PROGRAM = 'TokenkegQfeZyiNwAJbNbGKPFXCWuBvf9Ss623VQ5DA'

type Finding = Omit<ImportCandidate, keyof WalletAddress>

/** Treats the address as used, so that it is imported or offered to the user. */
const unknown: Finding = { hasBalance: false, used: true }

/**
 * Checks which Solana and Bitcoin addresses have a balance or were used. Never throws: an address counts as
 * used if the check fails.
 */
export function probeCandidateBalances(candidates: WalletAddress[]): Promise<ImportCandidate[]> {
  // The results keep the order of the candidates. `Promise.all` rejects as soon as one check does,
  // so `probe` has to turn failures into findings.
  return Promise.all(
    candidates.map(async (candidate) => ({ ...candidate, ...(await probe(candidate)) })),
  )
}

async function probe(candidate: WalletAddress): Promise<Finding> {
  // Needs no `catch` for failed requests, as `solRpc` returns undefined for them.
  if (candidate.family === 'SOL') return probeSol(candidate.address)
  if (isBitcoin(candidate)) return probeBtc(candidate.address).catch(() => unknown)
  return unknown
}

async function solRpc<Result>(method: string, params: unknown[]): Promise<Result | undefined> {
  for (const node of [nodes.solana, nodes.secondSolana]) {
    try {
      // Without `await`, a rejection would leave the function past this `catch`, and the second
      // node would never be asked.
      return await jsonRpc<Result>(node, method, params, REQUEST_MS)
    } catch {
      // Try the next node.
    }
  }
  return undefined
}

type TokenAccounts = {
  value?: {
    account?: { data?: { parsed?: { info?: { tokenAmount?: { uiAmount?: number | null } } } } }
  }[]
}

async function probeSol(address: string): Promise<Finding> {
  const [balance, tokens, signatures] = await Promise.all([
    solRpc<{ value?: number } | number>('getBalance', [address]),
    solRpc<TokenAccounts>('getTokenAccountsByOwner', [
      address,
      { programId: TOKEN_PROGRAM },
      { encoding: 'jsonParsed' },
    ]),
    solRpc<unknown[]>('getSignaturesForAddress', [address, { limit: 1 }]),
  ])
  // Accepts the balance as a bare number or wrapped in `value`. A failed request gives NaN, which
  // `|| 0` turns into 0; line by line below, undefined is still told apart from a real zero.
  const lamports = Number(typeof balance === 'object' ? balance?.value : balance) || 0
  if (lamports > 0) {
    return { hasBalance: true, used: true, balanceText: `${(lamports / 1e9).toFixed(4)} SOL` }
  }
  // A missing amount becomes NaN and null becomes 0, so neither counts as a token.
  const nonEmpty = (tokens?.value ?? []).filter(
    ({ account }) => Number(account?.data?.parsed?.info?.tokenAmount?.uiAmount) > 0,
  )
  if (nonEmpty.length > 0) return { hasBalance: true, used: true, tokenCount: nonEmpty.length }
  // A balance or token found above stands even if another request failed. To call an address
  // unused, all three answers are needed.
  if (balance === undefined || !tokens || !signatures) return unknown
  return { hasBalance: false, used: signatures.length > 0 }
}

async function probeBtc(address: string): Promise<Finding> {
  const response = await fetchJson<{ chain_stats?: Record<string, number> } | null>(
    `${nodes.bitcoin}/address/${address}`,
    { timeoutMs: REQUEST_MS },
  )
  if (!response?.chain_stats) return unknown // overloaded nodes return JSON, too
  // Unconfirmed coins don't count.
  const { funded_txo_sum = 0, spent_txo_sum = 0, tx_count = 0 } = response.chain_stats
  // What was received minus what was spent, in satoshis: 150,000 - 50,000 = 100,000, shown as
  // "0.00100000 BTC".
  const satoshis = funded_txo_sum - spent_txo_sum
  if (satoshis > 0) {
    return { hasBalance: true, used: true, balanceText: `${(satoshis / 1e8).toFixed(8)} BTC` }
  }
  return { hasBalance: false, used: tx_count > 0 }
}
