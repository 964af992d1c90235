import { getChain } from '../../chains/catalogue'
import { chainCan } from '../../chains/chainTable'
import { fromBaseUnits } from '../../format/amounts'
import { cc, DEFAULT_CLIENT_CONFIG } from '../config/clientConfig'
import { evmRpcCall } from '../evmRpc'
import { jsonRpc } from '../fetchJson'
import { padUint } from '../padUint'
import { type FeeEstimate, type FeeSubject, READ_TIMEOUT_MS, tryRead } from './readings'

/** Rollups also charge for their data on Ethereum. This contract returns the price. */
const L1_ORACLE = '0x420000000000000000000000000000000000000F'
const L1_BASE_FEE = '0x519b4bd3'

type Call = {
  /** Default if no node answers. */
  gasLimit: bigint
  /** The call to estimate. Needs a sender. */
  transaction?: Record<string, string>
  /** Margin in percent, because the estimate varies from block to block. */
  margin: bigint
  /** Weight of the data on Ethereum, times its base fee. */
  l1Weight: bigint
}

/** Gas estimation for a transfer. */
export function estimateEvmFee(
  chain: string,
  isNative: boolean,
  { from, to, contract }: FeeSubject,
): Promise<FeeEstimate> {
  const recipient = to || from || ''
  const transfer: Record<string, string> = isNative
    ? { to: recipient, value: '0x1' }
    : { to: contract || recipient, data: erc20TransferData(recipient) }
  return estimateCall(chain, {
    gasLimit: isNative ? 21_000n : 65_000n,
    transaction: from ? { from, ...transfer } : undefined,
    margin: 15n,
    l1Weight: 2000n,
  })
}

/** The fee of calling a contract. `data` is the call data as hexadecimal text, `value` in wei. */
export function estimateEvmCallFee(
  chain: string,
  from: string,
  to: string,
  data: string,
  value = '0',
): Promise<FeeEstimate> {
  return estimateCall(chain, {
    gasLimit: 120_000n,
    transaction: { from, to, data, value: `0x${BigInt(value).toString(16)}` },
    margin: 20n,
    l1Weight: 4000n,
  })
}

async function estimateCall(chain: string, call: Call): Promise<FeeEstimate> {
  const record = getChain(chain)
  const symbol = record?.native ?? 'ETH'
  const gwei = cc().feeGwei[chain] ?? DEFAULT_CLIENT_CONFIG.feeGwei[chain] ?? 1
  const usualPrice = BigInt(Math.ceil(gwei * 1e9))

  const isLive = chainCan(chain, 'liveFee')
  const url = record?.rpcUrl
  if (!isLive && !url) return { amount: coins(usualPrice * call.gasLimit), symbol }
  const ask: Ask = (method, params) =>
    tryRead(
      isLive || !url
        ? evmRpcCall(chain, method, params, READ_TIMEOUT_MS)
        : jsonRpc(url, method, params, READ_TIMEOUT_MS),
    )
  // The other chains may be rollups as well. If not, they have no such contract.
  const mayPayForData = chainCan(chain, 'l1Fee') || !isLive
  const oracle = [{ to: L1_ORACLE, data: L1_BASE_FEE }, 'latest']
  const [gasPrice, gas, l1BaseFee] = await Promise.all([
    isLive ? liveGasPrice(ask) : ask('eth_gasPrice', []).then(quantity).then(withMargin),
    call.transaction && ask('eth_estimateGas', [call.transaction]).then(quantity),
    mayPayForData ? ask('eth_call', oracle).then(quantity) : undefined,
  ])
  const gasLimit = gas ? (gas * (100n + call.margin)) / 100n : call.gasLimit
  const l1Fee = (l1BaseFee ?? 0n) * call.l1Weight
  const fee = { amount: coins((gasPrice || usualPrice) * gasLimit + l1Fee), symbol }
  return l1Fee > 0n ? { ...fee, note: '已含 L1 数据费(实时估算)' } : fee
}

const coins = (wei: bigint) => Number(fromBaseUnits(wei, 18))

type Ask = (method: string, params: unknown[]) => Promise<unknown>

/**
 * Adds a margin, because prices rise from block to block and "MAX" keeps back only the estimate.
 */
const withMargin = (price = 0n) => (price * 125n) / 100n

/**
 * Returns the base fee with a margin for the next blocks plus the usual tip, or the node's gas
 * price.
 */
async function liveGasPrice(ask: Ask): Promise<bigint | undefined> {
  const [block, tip] = await Promise.all([
    ask('eth_getBlockByNumber', ['pending', false]),
    ask('eth_maxPriorityFeePerGas', []).then(quantity),
  ])
  const baseFee = quantity(Object(block).baseFeePerGas)
  if (baseFee) return withMargin(baseFee) + (tip ?? 0n)
  return quantity(await ask('eth_gasPrice', []))
}

/** Parses a number from a node. Returns undefined for "0x" and other invalid values. */
function quantity(hex: unknown): bigint | undefined {
  return typeof hex === 'string' && /^0x[0-9a-f]+$/i.test(hex) ? BigInt(hex) : undefined
}

/** Call data that transfers one base unit. The gas doesn't depend on the amount. */
function erc20TransferData(recipient: string): string {
  const address = recipient.toLowerCase().replace(/^0x/, '')
  return `0xa9059cbb${address.padStart(64, '0')}${padUint(1)}`
}
