import { getAddress, numberToHex } from 'viem'
import { z } from 'zod'
import type { Service } from '../../context'
import { text } from '../../fields'
import { evmChains } from '../catalogue'
import { answerCalls, type RpcRequest, rpcCalls } from '../jsonRpc'
import type { Ledger } from '../ledger'
import { createEvmTables, queueGift, type RunningChain, runChain } from './chain'

/** The methods that public nodes offer. Others could mint money or access keys. */
const publicMethods = new Set(
  `eth_blobBaseFee eth_blockNumber eth_call eth_chainId eth_createAccessList eth_estimateGas
  eth_feeHistory eth_gasPrice eth_getBalance eth_getBlockByHash eth_getBlockByNumber
  eth_getBlockReceipts eth_getBlockTransactionCountByHash eth_getBlockTransactionCountByNumber
  eth_getCode eth_getFilterChanges eth_getFilterLogs eth_getLogs eth_getProof eth_getStorageAt
  eth_getTransactionByBlockHashAndIndex eth_getTransactionByBlockNumberAndIndex
  eth_getTransactionByHash eth_getTransactionCount eth_getTransactionReceipt
  eth_maxPriorityFeePerGas eth_newBlockFilter eth_newFilter eth_sendRawTransaction eth_simulateV1
  eth_syncing eth_uninstallFilter net_listening net_version web3_clientVersion web3_sha3`.split(
    /\s+/,
  ),
)

/**
 * Calculated here: the node suggests the same tip on every chain, even if gas costs a thousandth of
 * it.
 */
const prices = new Map([
  ['eth_maxPriorityFeePerGas', (baseFee: bigint) => baseFee / 10n],
  ['eth_gasPrice', (baseFee: bigint) => baseFee + baseFee / 10n],
])

const BLOCK_GAS_LIMIT = 30_000_000

/** A simulation of more blocks would keep the node from mining for too long. */
const MAX_SIMULATED_BLOCKS = 8
const hasTooManyBlocks = (params: unknown) => {
  const [options] = Array.isArray(params) ? params : []
  return Number(options?.blockStateCalls?.length) > MAX_SIMULATED_BLOCKS
}

/** Limits the gas of a call. Any site can request one that runs forever. */
function limitGas(params: unknown): unknown {
  if (Array.isArray(params)) return params.map(limitGas)
  if (!params || typeof params !== 'object') return params
  return Object.fromEntries(
    Object.entries(params).map(([name, value]) => [
      name,
      /^gas(Limit)?$/.test(name) && Number(value) > BLOCK_GAS_LIMIT
        ? numberToHex(BLOCK_GAS_LIMIT)
        : limitGas(value),
    ]),
  )
}

/** The local EVM chains. Each one has its own node, which starts with the first request. */
export function evm({ app, db }: Pick<Service, 'app' | 'db'>, ledger: Ledger) {
  createEvmTables(db)
  const running = new Map<string, Promise<RunningChain>>()
  let closed = false

  function chain(key: string): Promise<RunningChain> {
    const started = running.get(key)
    if (started) return started
    const settings = evmChains[key]
    if (!settings || closed) return Promise.reject(new Error(`Chain ${key} is not available`))
    const starting = runChain(db, ledger, key, settings)
    running.set(key, starting)
    starting.then(
      ({ gone }) => gone.then(() => running.delete(key)),
      () => running.delete(key),
    )
    return starting
  }

  async function answer(key: string, { id = null, method, params }: RpcRequest) {
    const head = { jsonrpc: '2.0', id }
    if (!publicMethods.has(method)) {
      const message = `the method ${method} does not exist/is not available`
      return { ...head, error: { code: -32601, message } }
    }
    if (method === 'eth_simulateV1' && hasTooManyBlocks(params)) {
      return { ...head, error: { code: -38026, message: 'too many blocks' } }
    }
    const price = prices.get(method)
    const baseFee = evmChains[key]?.baseFee
    if (price && baseFee) return { ...head, result: numberToHex(price(baseFee)) }
    try {
      const node = await chain(key)
      const { result, error } = await (method === 'eth_sendRawTransaction'
        ? node.submit(Array.isArray(params) ? params[0] : undefined)
        : node.ask(method, limitGas(params)))
      return error ? { ...head, error } : { ...head, result: result ?? null }
    } catch (error) {
      // The node could not start or has ended. The next call starts it again.
      console.error(`The node of ${key} did not respond:`, error)
      return { ...head, error: { code: -32603, message: 'the node is not available' } }
    }
  }

  app.post(
    '/chain/evm/:key',
    { schema: { params: z.object({ key: text(20) }), body: rpcCalls } },
    async (request, reply) => {
      const { key } = request.params
      if (!evmChains[key]) return reply.code(404).send({ message: 'no such chain' })
      const text = await answerCalls(request.body, (call) => answer(key, call))
      return reply.type('application/json').send(text)
    },
  )

  // Resumes the chains that have pending transactions or fee credits.
  for (const key of Object.keys(evmChains)) {
    if (ledger.pending(key).length || ledger.feeCredits.hasAny(key)) void chain(key)
  }

  return {
    /** Changes the balance in the ledger immediately, and in the node once it runs. */
    async give(key: string, holder: string, token: string, units: bigint) {
      const address = getAddress(holder)
      ledger.atomically(() => {
        queueGift(db, { chain: key, address, token, units })
        ledger.add(key, address, token, units)
      })
      await (await running.get(key))?.giveOut()
    },
    /**
     * Adds a fee credit to the balance in the node, which takes fees from there. The ledger doesn't
     * show it.
     */
    async lent(key: string, address: string, units: bigint) {
      queueGift(db, { chain: key, address, token: '', units })
      await (await running.get(key))?.giveOut()
    },
    async height(key: string) {
      return (await running.get(key))?.height() ?? 0
    },
    async close() {
      closed = true
      await Promise.allSettled(
        [...running.values()].map(async (starting) => (await starting).stop()),
      )
    },
  }
}
