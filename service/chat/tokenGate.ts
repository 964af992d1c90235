import type { GroupToken } from '../../src/api/im'
import { isGenuine } from '../../src/chains/isGenuine'
import { amountLess, fromBaseUnits, toBaseUnits } from '../../src/format/amounts'
import { shortAddress } from '../../src/format/shortAddress'
import type { Holding, Service } from '../context'
import { comparable } from '../wallet/base'

/** Whoever made the group chose the symbol. */
export const calledAs = ({ chain, symbol, contract: token }: GroupToken) =>
  isGenuine({ chain, symbol, token: contractOf(token) }) ? symbol : shortAddress(token)

/** More than any token has. */
const DECIMALS = 36

const contractOf = (address: string) => (/^native$/i.test(address) ? '' : comparable(address))

/** What a user lacks of the least that a group asks for, in all proven addresses together. */
export async function missingOf(
  { wallets, chains }: Pick<Service, 'wallets' | 'chains'>,
  userId: number,
  token: GroupToken,
): Promise<string> {
  const holdings = await chains.holdings({ addresses: {}, addressList: wallets.proven(userId) })
  const counts = ({ chain, tokenAddress }: Holding) =>
    chain === token.chain && contractOf(tokenAddress) === contractOf(token.contract)
  const held = holdings
    .filter(counts)
    .reduce((sum, { amount }) => sum + toBaseUnits(amount, DECIMALS), 0n)
  return amountLess(token.min ?? '0', fromBaseUnits(held, DECIMALS))
}
