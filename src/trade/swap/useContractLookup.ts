/*
 * Turns a contract address into a token through `Tokens.resolve`, once the text has stayed
 * unchanged for a short pause. The hook joins chain and address into one subject that drives both
 * the pause and the load, and `resolve` shapes the response into a `Lookup`. A load without an
 * answer ends as `none`.
 */
import { type SwapToken, Tokens } from '../../api/wallet'
import { isGenuine } from '../../chains/isGenuine'
import { useDebounced } from '../../ui/useDebounced'
import { answerOf, useLoad } from '../../ui/useLoad'
import { decimalsFrom } from './tokens'

const TYPING_PAUSE_MS = 450

const BASE58 = '[1-9A-HJ-NP-Za-km-z]'
const SHAPES = new Map([
  ['SOL', new RegExp(`^${BASE58}{32,44}$`)],
  ['TRX', new RegExp(`^T${BASE58}{33}$`)],
])

export const looksLikeContract = (chain: string, text: string) =>
  (SHAPES.get(chain) ?? /^0x[0-9a-f]{40}$/i).test(text.trim())

export type Lookup =
  { status: 'none' } | { status: 'asking' } | { status: 'found'; token: SwapToken }

const NONE: Lookup = { status: 'none' }

async function resolve(chain: string, contract: string): Promise<Lookup> {
  const answer = await Tokens.resolve(chain, contract)
  const { symbol, address, decimals, name, imageUrl, logo_url, verified } =
    answer.token ?? answer.data ?? answer
  if (!symbol) return NONE
  // `isGenuine` judges the address that was asked for, even if the response names another.
  const token = {
    symbol: String(symbol),
    address: address || contract,
    decimals: decimalsFrom(decimals),
    name,
    logo: imageUrl ?? logo_url,
    verified: isGenuine({ chain, symbol, token: contract, verified }),
  }
  return { status: 'found', token }
}

/** Looks up the token of a pasted contract address. Does nothing for an empty text. */
export function useContractLookup(chain: string, contract: string): Lookup {
  // With the chain included, the same address on another chain is a new lookup.
  const subject = contract && `${chain} ${contract}`
  const isTyping = useDebounced(subject, TYPING_PAUSE_MS) !== subject
  const { load } = useLoad(isTyping || !subject ? null : subject, () => resolve(chain, contract))
  if (!subject) return NONE
  if (isTyping || load.status === 'loading') return { status: 'asking' }
  return answerOf(load) ?? NONE
}
