import { formatBalance, fromBaseUnits } from '../../format/amounts'
import { evmRpcCall } from '../../wallet/evmRpc'
import { padUint } from '../../wallet/padUint'

export type ApprovalKey = {
  chain: string
  token: string
  spender: string
  /** The ID of an NFT, or "all" for the whole collection. */
  nftId?: string
}

/** The amount of a token that a spender may transfer. */
export type Allowance = ApprovalKey & {
  /** In base units. For an NFT or a collection, 1 if it is approved. */
  units: bigint
  decimals: number
  /** Empty if the token has none. */
  symbol: string
}

const TIMEOUT_MS = 9000

/** The token or NFT doesn't exist, so nobody can take it. */
export class NoTokenError extends Error {
  override message = '这个地址上没有代币合约'
}

/** Reads an allowance from the chain. */
export async function readAllowance(approval: ApprovalKey, owner: string): Promise<Allowance> {
  const { chain, token, spender, nftId } = approval
  const call = async (data: string) =>
    (await evmRpcCall<string>(chain, 'eth_call', [{ to: token, data }, 'latest'], TIMEOUT_MS)) ?? ''
  const [results, decimals, symbol] = await Promise.all([
    Promise.all(allowanceCalls(approval, owner).map(call)).catch((error) => {
      throw /revert/i.test(String(error)) ? new NoTokenError() : error
    }),
    nftId === undefined ? call('0x313ce567').catch(() => '0x12') : '0x0', // most tokens have 18
    call('0x95d89b41').catch(() => ''),
  ])
  if ([...results, decimals].includes('0x')) throw new NoTokenError()
  const [units = 0n, holder] = results.map(BigInt)
  const isNft = holder !== undefined
  return {
    ...approval,
    units: isNft ? BigInt(units === BigInt(spender) && holder === BigInt(owner)) : units,
    decimals: Number(BigInt.asUintN(8, BigInt(decimals || '0x12'))),
    symbol: decodeString(symbol),
  }
}

/**
 * Encodes `allowance`, `isApprovedForAll`, or `getApproved` and `ownerOf`. An NFT may have been
 * sold, and its new owner may have approved the same spender.
 */
function allowanceCalls({ spender, nftId }: ApprovalKey, owner: string): string[] {
  if (nftId === undefined) return [`0xdd62ed3e${padUint(owner)}${padUint(spender)}`]
  if (nftId === 'all') return [`0xe985e9c5${padUint(owner)}${padUint(spender)}`]
  return [`0x081812fc${padUint(nftId)}`, `0x6352211e${padUint(nftId)}`]
}

/** Encodes the call that revokes the approval of an NFT or a collection. */
export const revokeCall = ({ spender, nftId }: ApprovalKey) =>
  nftId === 'all'
    ? `0xa22cb465${padUint(spender)}${padUint(0)}`
    : `0x095ea7b3${padUint(0)}${padUint(nftId ?? 0)}`

/** Decodes a single ABI-encoded string. */
export function decodeString(response: string): string {
  const bytes = response.slice(130, 130 + 2 * Number(`0x${response.slice(66, 130) || 0}`))
  try {
    return decodeURIComponent(bytes.replace(/../g, '%$&')).replace(/\0+$/, '')
  } catch {
    return '' // not valid UTF-8
  }
}

/** No token has a supply this large, so sites that request more want an unlimited approval. */
const UNLIMITED = 2n ** 200n

export function formatAllowance({
  units,
  decimals,
  nftId,
}: Pick<Allowance, 'units' | 'decimals' | 'nftId'>) {
  if (nftId) return nftId === 'all' ? '全部' : `#${nftId}`
  if (units > UNLIMITED) return '无限授权'
  const amount = fromBaseUnits(units, decimals)
  const figure = formatBalance(amount)
  // Never shows a small allowance as 0, because it can still be revoked.
  return figure === '0' ? formatBalance(amount, decimals) : figure
}
