import { api } from '../../api/transport'
import { chainRegistry } from '../../platform/settings'
import { fetchJson, jsonRpc } from '../fetchJson'

const TIMEOUT_MS = 8000

export type DetectedChain = { chainId: number; name?: string; symbol?: string }

/** Asks a node for its chain ID, and the registry for the chain's name. */
export async function detectChainInfo(rpcUrl: string): Promise<DetectedChain> {
  const chainId = Number.parseInt(await askChainId(rpcUrl), 16)
  if (!chainId) throw new Error('chainId 解析失败')
  return { chainId, ...(await lookUp(chainId)) }
}

async function askChainId(rpcUrl: string): Promise<string> {
  try {
    const id = await jsonRpc<string | null>(rpcUrl, 'eth_chainId', [], TIMEOUT_MS)
    if (id) return id
  } catch {
    // The service may reach nodes that a browser can't, because of CORS.
  }
  const answer = await api<{ ok?: boolean; result?: string; message?: string }>(
    'POST',
    '/v1/consumer/rpc-detect',
    { rpc: rpcUrl },
  )
  if (!answer?.ok || !answer.result)
    throw new Error(answer?.message || '这个地址没有节点应答,请检查 RPC 地址')
  return answer.result
}

type Listed = { chainId: number; name?: string; nativeCurrency?: { symbol?: string } }

async function lookUp(chainId: number): Promise<Omit<DetectedChain, 'chainId'>> {
  try {
    const chains = await fetchJson<Listed[]>(`${chainRegistry}/chains_mini.json`, {
      timeoutMs: TIMEOUT_MS,
    })
    const chain = chains.find((listed) => listed.chainId === chainId)
    return { name: chain?.name, symbol: chain?.nativeCurrency?.symbol }
  } catch {
    return {} // The user can name the chain.
  }
}
