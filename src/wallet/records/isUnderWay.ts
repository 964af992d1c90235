import { isEvmChain } from '../../chains/catalogue'
import { sameAddr } from '../send/rules/recipient'
import { newestRecords } from './txRecords'

/** Whether a payment to somebody has not arrived yet, whichever phone of the account sent it. */
export async function isUnderWay(walletId: number, chain: string, to: string): Promise<boolean> {
  const records = await newestRecords(walletId)
  return records.some(
    (record) =>
      record.direction === 'out' &&
      record.status === 'pending' &&
      sameAddr(chain, record.to, to) &&
      // EVM chains share their addresses; any other address tells its chain.
      (record.chain === chain || !isEvmChain(chain)),
  )
}
