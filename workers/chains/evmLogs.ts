import { COIN_ADDRESS } from '../../src/chains/tokenKeys'
import { list, type Move, moveIn, number, signatureHash } from './readCall'

/** Events by signature, with the meaning of each argument as in the table of readCall.ts. */
const EVENTS = {
  'Transfer(address,address,uint256)': 'pay from to number',
  'TransferSingle(address,address,address,uint256,uint256)': 'pay by from to tokenId units',
  'Transfer(address,address,address,uint256,uint256)': 'pay from to tokenId by units',
  'Approval(address,address,uint256)': 'allow from to number',
  'Approval(address,address,uint256,uint256)': 'allow from to tokenId units',
  'ApprovalForAll(address,address,bool)': 'allow from to all',
  'AuthorizedOperator(address,address)': 'allow to from all',
  'OperatorSet(address,address,bool)': 'allow from to all',
  // From Permit2, which manages approvals itself. Its `Permit` event is missing on purpose: the
  // user has signed that approval before, so the transaction doesn't give it.
  'Approval(address,address,address,uint160,uint48)': 'allow from token to units',
}
/** Events of wrapped coins. */
const EXCHANGES = {
  'Deposit(address,uint256)': 'pay to units',
  'Withdrawal(address,uint256)': 'pay from units',
}
const byTopic = (table: Record<string, string>) =>
  new Map(Object.entries(table).map(([name, does]) => [`0x${signatureHash(name)}`, does]))
const events = byTopic(EVENTS)
const exchanges = byTopic(EXCHANGES)
const BATCH = `0x${signatureHash('TransferBatch(address,address,address,uint256[],uint256[])')}`

export type Log = { address: string; topics: string[]; data: string }

/** A contract could emit events until the app hangs. */
export const MAX_LOGS = 2000

/** Reads transfers and approvals from event logs. */
export function readLogs(logs: Log[]): Move[] {
  const coinLogs = logs.filter(({ address }) => address.toLowerCase() === COIN_ADDRESS)
  return logs.flatMap(({ address, topics: [event = '', ...topics], data: rest }) => {
    const contract = address.toLowerCase()
    const data = rest.slice(2).toLowerCase()
    const indexed = topics.map((topic) => topic.slice(2).toLowerCase()).join('')
    // Simulations report transfers of the native coin like those of a token.
    const defaults = { from: '', token: contract === COIN_ADDRESS ? undefined : contract }
    const read = (description: string, args: string): Move => ({
      ...moveIn(description, args, defaults, topics.length === 3),
      by: contract,
    })
    if (event === BATCH) {
      const units = list(data, 1, number)
      return list(data, 0, number).map((tokenId, index) => ({
        ...read('pay by from to', indexed),
        tokenId: String(tokenId),
        units: String(units[index] ?? 0),
      }))
    }
    const exchange = exchanges.get(event)
    const isExchanged = () =>
      coinLogs.some(
        (log) =>
          log.data === rest &&
          log.topics.some((topic) => topic.toLowerCase().endsWith(contract.slice(2))),
      )
    // Some wrapped coins also emit a transfer from or to the zero address.
    const isReported = () =>
      logs.some(
        (log) =>
          log.address === address &&
          log.data === rest &&
          log.topics.length === 3 &&
          events.get(log.topics[0] ?? '')?.startsWith('pay') &&
          log.topics.includes(topics[0] ?? '') &&
          log.topics.some((topic) => BigInt(topic) === 0n),
      )
    const description =
      events.get(event) ?? (exchange && isExchanged() && !isReported() && exchange)
    return description ? [read(description, indexed + data)] : []
  })
}
