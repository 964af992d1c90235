import { erc721Abi, formatUnits, getAddress, type Hex, hexToBigInt, isAddress, isHex } from 'viem'
import { type Log, MAX_LOGS, readLogs } from '../../workers/chains/evmLogs'
import type { Move } from '../../workers/chains/readCall'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import { address, maybe, text } from '../fields'
import { takes } from '../requests'
import { BASE } from './base'
import { evmReader } from './evmReader'
import { readToken } from './tokens'

const written = (address: string) => address && getAddress(address)
const UNLIMITED = 2n ** 128n

/** Tells what a transaction would change, by running it on the present state of the chain. */
export function simulate(service: Service) {
  async function collectionName(chain: string, address: string): Promise<string> {
    const call = { address: address as Hex, abi: erc721Abi, functionName: 'symbol' } as const
    const symbol = await evmReader(service, chain)
      ?.readContract(call)
      .catch(() => '') // not every collection has one
    return symbol || 'NFT'
  }

  async function changeOf(chain: string, { does, from, to, token, piece, units }: Move) {
    const changeType = does === 'pay' ? 'TRANSFER' : 'APPROVE'
    const move = { changeType, from: written(from), to: written(to) }
    if (!token) return { ...move, assetType: 'NATIVE', amount: formatUnits(BigInt(units), 18) }
    const contract = { ...move, contractAddress: getAddress(token) }
    if (piece) {
      const amount = piece === 'all' ? '∞' : units
      return { ...contract, assetType: 'NFT', amount, symbol: await collectionName(chain, token) }
    }
    const { symbol, decimals = 18 } = (await readToken(service, chain, token)) ?? {}
    const amount = BigInt(units) < UNLIMITED ? formatUnits(BigInt(units), decimals) : '∞'
    return { ...contract, assetType: 'ERC20', amount, symbol }
  }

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
    const logs = (outcome?.logs ?? []) as Log[]
    if (outcome?.status !== 'success' || logs.length > MAX_LOGS) {
      return { result: { error: 'reverted' } }
    }
    // Collections also report the rights that end.
    const moves = readLogs(logs).filter(
      ({ piece, to, units }) => !piece || (units !== '0' && BigInt(to || 1)),
    )
    const changes = []
    for (const move of moves) changes.push(await changeOf(chain, move)) // others get answers in between
    return { result: { changes } }
  })
}
