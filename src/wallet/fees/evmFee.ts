import { getChain } from '../../chains/catalogue'
import { chainCan } from '../../chains/chainTable'
import { cc, DEFAULT_CLIENT_CONFIG } from '../config/clientConfig'
import { evmRpcCall } from '../evmRpc'
import { jsonRpc } from '../fetchJson'
import { padUint } from '../padUint'
import { type FeeEstimate, type FeeSubject, READ_TIMEOUT_MS, tryRead } from './readings'

/** Some chains also charge for their data on Ethereum, at the price this contract tells. */
const L1_ORACLE = '0x420000000000000000000000000000000000000F'
const L1_BASE_FEE = '0x519b4bd3'

type Call = {
  /** Limit for when the chain cannot be asked. */
  gasLimit: bigint
  /** What to estimate the gas of; without a sender nobody can. */
  transaction?: Record<string, string>
  /** The estimate is raised by this many percent, for it varies from block to block. */
  margin: bigint
  /** Weight of the data on Ethereum, times its base fee. */
  l1Weight: bigint
}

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
  let gasPrice = BigInt(Math.ceil(gwei * 1e9))
  let { gasLimit } = call
  let l1Fee = 0n

  if (chainCan(chain, 'liveFee')) {
    gasPrice = (await liveGasPrice(chain)) ?? gasPrice
    const estimate = call.transaction && (await ask(chain, 'eth_estimateGas', [call.transaction]))
    if (estimate) gasLimit = (estimate * (100n + call.margin)) / 100n
    if (chainCan(chain, 'l1Fee')) {
      const oracle = [{ to: L1_ORACLE, data: L1_BASE_FEE }, 'latest']
      l1Fee = ((await ask(chain, 'eth_call', oracle)) ?? 0n) * call.l1Weight
    }
  } else if (record?.rpcUrl) {
    const price = quantity(
      await tryRead(jsonRpc(record.rpcUrl, 'eth_gasPrice', [], READ_TIMEOUT_MS)),
    )
    if (price) gasPrice = withRoom(price)
  }

  const fee = { amount: Number(gasPrice * gasLimit + l1Fee) / 1e18, symbol }
  return l1Fee > 0n ? { ...fee, note: '已含 L1 数据费(实时估算)' } : fee
}

/** Prices rise from block to block; "MAX" leaves just the estimate, and it has to do. */
const withRoom = (price: bigint) => (price * 125n) / 100n

/** Base fee with room for the next blocks, and the usual tip; else the node's own gas price. */
async function liveGasPrice(chain: string): Promise<bigint | undefined> {
  const [block, tip] = await Promise.all([
    tryRead(
      read<{ baseFeePerGas?: string } | null>(chain, 'eth_getBlockByNumber', ['pending', false]),
    ),
    ask(chain, 'eth_maxPriorityFeePerGas', []),
  ])
  const baseFee = quantity(block?.baseFeePerGas)
  if (baseFee) return withRoom(baseFee) + (tip ?? 0n)
  return ask(chain, 'eth_gasPrice', [])
}

const read = <T>(chain: string, method: string, params: unknown[]) =>
  evmRpcCall<T>(chain, method, params, READ_TIMEOUT_MS)

const ask = async (chain: string, method: string, params: unknown[]) =>
  quantity(await tryRead(read(chain, method, params)))

/** A node's number, or nothing for "0x" and whatever else is none. */
function quantity(hex: unknown): bigint | undefined {
  return typeof hex === 'string' && /^0x[0-9a-f]+$/i.test(hex) ? BigInt(hex) : undefined
}

/** The transfer of one base unit: the gas does not depend on the amount. */
function erc20TransferData(recipient: string): string {
  const address = recipient.toLowerCase().replace(/^0x/, '')
  return `0xa9059cbb${address.padStart(64, '0')}${padUint(1)}`
}
