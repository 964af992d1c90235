import type { GroupToken } from '../../src/api/im'
import { toBaseUnits } from '../../src/format/amounts'
import type { Holding, Service } from '../context'
import { comparable } from '../wallet/base'

/** More than any token has. */
const DECIMALS = 36

const contractOf = (address: string) => (/^native$/i.test(address) ? '' : comparable(address))

/** Whether a user holds the least that a group asks for, in all proven addresses together. */
export async function holdsEnough(
  { wallets, chains }: Pick<Service, 'wallets' | 'chains'>,
  userId: number,
  token: GroupToken,
): Promise<boolean> {
  const holdings = await chains.holdings({ addresses: {}, addressList: wallets.proven(userId) })
  const counts = ({ chain, tokenAddress }: Holding) =>
    chain === token.chain && contractOf(tokenAddress) === contractOf(token.contract)
  const held = holdings
    .filter(counts)
    .reduce((sum, { amount }) => sum + toBaseUnits(amount, DECIMALS), 0n)
  return held > 0n && held >= toBaseUnits(token.min ?? '0', DECIMALS)
}
