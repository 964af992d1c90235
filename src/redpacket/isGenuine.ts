import type { RedpacketPayInstruction } from '../api/redpacket'
import { evmTokens } from '../chains/evmTokens'
import { normalAddress } from '../chains/tokenKeys'
import { isNativeCoin } from '../wallet/send/rules/amount'

type Token = Omit<RedpacketPayInstruction, 'to' | 'amount'>

/**
 * Whether a token is what it is called, as far as the app knows tokens. The lists that users choose
 * from come from the service, which could call one by the name of another.
 */
export function isGenuine({ chain, symbol, token, decimals }: Token): boolean {
  if (!token) return isNativeCoin({ chain, symbol })
  const isIt = (address: string) => normalAddress(address) === normalAddress(token)
  const known = evmTokens[chain]?.find((one) => one.symbol === symbol || isIt(one.address))
  return !known || (known.symbol === symbol && isIt(known.address) && known.decimals === decimals)
}
