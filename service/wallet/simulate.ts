import {
  erc20Abi,
  erc721Abi,
  formatUnits,
  type Hex,
  hexToBigInt,
  isAddress,
  isHex,
  type Log,
  parseAbi,
  parseEventLogs,
} from 'viem'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import { address, maybe, text } from '../fields'
import { takes } from '../requests'
import { BASE } from './base'
import { evmReader } from './evmReader'
import { readToken } from './tokens'

/** Something that changes hands, or that another may spend from now on. */
type Change = {
  changeType: 'TRANSFER' | 'APPROVE'
  assetType: 'NATIVE' | 'ERC20' | 'NFT'
  from: string
  to: string
  /** In whole units. */
  amount: string
  symbol?: string
  contractAddress?: string
}

/** A simulation tells moves of the chain's coin as transfers of a token at this address. */
const COIN = '0xeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeee'
const UNLIMITED = 2n ** 128n

const collectionAbi = parseAbi([
  'event Transfer(address indexed from, address indexed to, uint256 indexed tokenId)',
  'event TransferSingle(address indexed operator, address indexed from, address indexed to, uint256 id, uint256 value)',
  'event TransferBatch(address indexed operator, address indexed from, address indexed to, uint256[] ids, uint256[] values)',
  'event ApprovalForAll(address indexed owner, address indexed operator, bool approved)',
])

/** Tells what a transaction would change, by running it on the present state of the chain. */
export function simulate(service: Service) {
  const tokenChanges = (chain: string, logs: Log[]) =>
    parseEventLogs({ abi: erc20Abi, logs }).map(
      async ({ address, eventName, args }): Promise<Change> => {
        const isTransfer = eventName === 'Transfer'
        const [from, to] = isTransfer ? [args.from, args.to] : [args.owner, args.spender]
        const move = { changeType: isTransfer ? 'TRANSFER' : 'APPROVE', from, to } as const
        if (address.toLowerCase() === COIN) {
          return { ...move, assetType: 'NATIVE', amount: formatUnits(args.value, 18) }
        }
        const { symbol, decimals = 18 } = (await readToken(service, chain, address)) ?? {}
        return {
          ...move,
          assetType: 'ERC20',
          amount: args.value < UNLIMITED ? formatUnits(args.value, decimals) : '∞',
          symbol,
          contractAddress: address,
        }
      },
    )

  async function collectionName(chain: string, address: Hex): Promise<string> {
    const call = { address, abi: erc721Abi, functionName: 'symbol' } as const
    const symbol = await evmReader(service, chain)
      ?.readContract(call)
      .catch(() => '') // not every collection has one
    return symbol || 'NFT'
  }

  const collectibleChanges = (chain: string, logs: Log[]) =>
    parseEventLogs({ abi: collectionAbi, logs })
      .filter(({ eventName, args }) => eventName !== 'ApprovalForAll' || args.approved)
      .map(async ({ address, eventName, args }): Promise<Change> => {
        const asset = {
          assetType: 'NFT',
          symbol: await collectionName(chain, address),
          contractAddress: address,
        } as const
        if (eventName === 'ApprovalForAll') {
          const { owner: from, operator: to } = args
          return { ...asset, changeType: 'APPROVE', from, to, amount: '∞' }
        }
        const values =
          eventName === 'Transfer'
            ? [1n]
            : eventName === 'TransferSingle'
              ? [args.value]
              : args.values
        const amount = String(values.reduce((sum, value) => sum + value, 0n))
        return { ...asset, changeType: 'TRANSFER', from: args.from, to: args.to, amount }
      })

  const transaction = takes({
    body: {
      chain: text(20),
      from: address,
      to: address,
      value: maybe(address),
      data: maybe(text(1_000_000)),
    },
  })
  service.app.post(`${BASE}/evm/simulate`, transaction, async (request) => {
    service.accounts.session(request)
    const { from, to, value = '0x0', data = '0x' } = request.body
    const chain = request.body.chain.toUpperCase()
    const reader = evmReader(service, chain)
    const areAddresses = [from, to].every((address) => isAddress(address, { strict: false }))
    if (!reader || !areAddresses || !isHex(value) || !isHex(data)) {
      throw new ServiceError(400, '请求参数有误', 'BAD_TRANSACTION')
    }
    const call = { from: from as Hex, to: to as Hex, value: hexToBigInt(value), data }
    const blocks = [{ calls: [call] }]
    // What was just sent counts: a site may ask for the next step before the last one is in a block.
    const [block] = await reader
      .simulateBlocks({ blocks, traceTransfers: true, blockTag: 'pending' })
      .catch(() => []) // the wallet has too little for it
    const outcome = block?.calls[0]
    // It would change nothing, which must not read as harmless.
    if (outcome?.status !== 'success') return { result: { error: 'reverted' } }
    const logs = (outcome.logs ?? []) as Log[]
    const changes = [...tokenChanges(chain, logs), ...collectibleChanges(chain, logs)]
    return { result: { changes: await Promise.all(changes) } }
  })
}
