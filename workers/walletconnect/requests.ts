import { type Run, startRun } from '../host'
import type { CommandName } from '../keyCommands'
import type { signingCommands, WalletArgs } from '../signing/commands'
import { chainOf } from './chains'
import { confirmInApp } from './confirm'

export type Signing = ReturnType<typeof signingCommands>

/** Whose keys answer for a pairing. */
export type Signatory = WalletArgs & { address: string }

type DappTransaction = {
  from?: string
  to?: string
  value?: string
  data?: string
  input?: string
  gas?: string
}

export type DappRequest = {
  dapp: string
  url: string
  /** As in "eip155:1". */
  chainId: string
  method: string
  params: unknown
  /** In seconds. The DApp tells its user that the request failed when it has passed. */
  expiresAt?: number
  /** Aborted when the DApp ends its session or the request runs out. */
  gone: AbortSignal
}

/** What a DApp may ask for. `eth_sign` is missing on purpose: nobody can see what it signs. */
export const METHODS = [
  'personal_sign',
  'eth_signTypedData',
  'eth_signTypedData_v3',
  'eth_signTypedData_v4',
  'eth_sendTransaction',
  'eth_signTransaction',
]

/** Shows a request, and signs it when the user agrees. */
export async function answerRequest(
  signing: Signing,
  { address, ...wallet }: Signatory,
  request: DappRequest,
): Promise<string> {
  const { method } = request
  const params = Array.isArray(request.params) ? request.params : []
  if (!METHODS.includes(method)) throw new Error('不支持该请求')
  const chain = chainOf(request.chainId)

  async function ask(signer: unknown) {
    if (String(signer).toLowerCase() !== address.toLowerCase()) {
      throw new Error('请求的地址不是已连接的钱包')
    }
    const { dapp, url, gone } = request
    const shown = { dapp, url, chain: chain.key, address, method, params }
    const { approved, fee } = await confirmInApp(shown, gone)
    if (!approved) throw new RefusedByUser()
    return fee
  }

  /** Nothing is signed any more once the DApp has called the request failed. */
  function runOf(command: CommandName): Run {
    const run = startRun(command)
    return {
      ...run,
      ensureInTime() {
        run.ensureInTime()
        const now = Date.now() / 1000
        if (request.expiresAt && request.expiresAt < now) throw new Error('请求已过期')
      },
    }
  }

  if (method === 'personal_sign') {
    const [message, signer] = params.map(String)
    await ask(signer)
    const args = { ...wallet, chain: chain.key, message: message ?? '' }
    return (await signing.personalSign(args, runOf('personalSign'))).signature
  }
  if (method.startsWith('eth_signTypedData')) {
    // The oldest form is a list of values, and names the account last.
    const [signer, content] = Array.isArray(params[0]) ? [params[1], params[0]] : params
    const typedData = typeof content === 'string' ? content : JSON.stringify(content)
    await ask(signer)
    return (await signing.signTypedData({ ...wallet, typedData }, runOf('signTypedData'))).signature
  }

  const transaction = (params[0] ?? {}) as DappTransaction
  const fee = await ask(transaction.from)
  const call = {
    ...wallet,
    fee,
    chain: chain.key,
    to: transaction.to || undefined,
    data: transaction.data ?? transaction.input,
    value: transaction.value,
    gas: transaction.gas,
  }
  return method === 'eth_sendTransaction'
    ? (await signing.evmCall(call, runOf('evmCall'))).txHash
    : (await signing.evmSign(call, runOf('evmSign'))).signedTransaction
}

export class RefusedByUser extends Error {}
