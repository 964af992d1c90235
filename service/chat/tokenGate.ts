import type { GroupToken } from '../../src/api/im'
import { isGenuine } from '../../src/chains/isGenuine'
import { amountLess, fromBaseUnits, toBaseUnits } from '../../src/format/amounts'
import { shortAddress } from '../../src/format/shortAddress'
import type { Holding, Service } from '../context'
import { comparable } from '../wallet/base'

/**
 * Returns the name of a group's token. Unlisted ones are shown by their address, because the group's owner
 * chose the symbol.
 */
export const tokenLabel = ({ chain, symbol, contract: token }: GroupToken) =>
  isGenuine({ chain, symbol, token: contractOf(token) }) ? symbol : shortAddress(token)

/** No token has more decimals. */
const DECIMALS = 36

const contractOf = (address: string) => (/^native$/i.test(address) ? '' : comparable(address))

/**
 * Returns the amount that a user lacks to join, counting all proven addresses. "0" if they have enough.
 */
export async function missingAmount(
  { wallets, chains }: Pick<Service, 'wallets' | 'chains'>,
  userId: number,
  token: GroupToken,
): Promise<string> {
  const holdings = await chains.holdings({ addresses: {}, addressList: wallets.proven(userId) })
  const isRequiredToken = ({ chain, tokenAddress }: Holding) =>
    chain === token.chain && contractOf(tokenAddress) === contractOf(token.contract)
  const balance = holdings
    .filter(isRequiredToken)
    .reduce((sum, { amount }) => sum + toBaseUnits(amount, DECIMALS), 0n)
  return amountLess(token.min ?? '0', fromBaseUnits(balance, DECIMALS))
}
