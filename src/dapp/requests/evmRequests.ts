import { Gas } from '../../api/wallet'
import { getChain } from '../../chains/catalogue'
import { authorizeGas } from '../../wallet/authorizeGas'
import { evmRpcCall } from '../../wallet/evmRpc'
import { isSponsoredChain } from '../../wallet/send/rules/sponsorship'
import { walletRef } from '../../wallet/send/walletRef'
import { chainIdOf, keyOfChainId } from '../browser/chainIds'
import { decodeEvmTx, type EvmTransaction, readTransaction } from './evmTransaction'
import { isSignIn, msgPreview, siweDomain } from './messages'
import { warningsNeedAck } from './riskWarnings'
import {
  type Asked,
  type AskedToSign,
  type FamilyRequests,
  type Row,
  type SignRequest,
  textOf,
} from './signRequest'
import { typedDataView } from './typedDataView'

const RPC_TIMEOUT_MS = 12_000
const PERMISSIONS = [{ parentCapability: 'eth_accounts' }]

export const evmRequests: FamilyRequests = {
  signing: {
    personal_sign: connected(signMessage),
    eth_signTypedData: connected(signTypedData),
    eth_signTypedData_v3: connected(signTypedData),
    eth_signTypedData_v4: connected(signTypedData),
    eth_sendTransaction: connected(sendTransaction),
  },
  plain: {
    eth_accounts: async (asked) =>
      asked.address && (await asked.isConnected()) ? [asked.address] : [],
    eth_requestAccounts: async (asked) => {
      if (!asked.address) return []
      await asked.connect()
      asked.page.inject(accountsScript(asked.address))
      return [asked.address]
    },
    eth_chainId: ({ chain }) => `0x${chainIdOf(chain).toString(16)}`,
    net_version: ({ chain }) => String(chainIdOf(chain)),
    wallet_requestPermissions: async (asked) => {
      await asked.connect()
      return PERMISSIONS
    },
    wallet_getPermissions: async (asked) => ((await asked.isConnected()) ? PERMISSIONS : []),
    wallet_watchAsset: () => true,
    wallet_switchEthereumChain: switchChain,
    wallet_addEthereumChain: switchChain,
    eth_sign: () => {
      throw new Error('为了资金安全，该签名方式已禁用')
    },
    // Only the node is asked, and it has no keys.
    eth_signTransaction: async (asked) => {
      await asked.connect()
      return forwardRpc(asked)
    },
  },
}

/** Tells a page which address it may see. */
export const accountsScript = (address: string) => `try {
  if (window.ethereum) window.ethereum.selectedAddress = ${JSON.stringify(address)};
  if (window.__vxEmit) __vxEmit('accountsChanged', ${JSON.stringify([address])});
} catch (e) {}
true`

const listOf = ({ params }: Asked): unknown[] => (Array.isArray(params) ? params : [])

/** Everything a wallet has no say in. */
export const forwardRpc = (asked: Asked) =>
  evmRpcCall(asked.chain, asked.method, listOf(asked), RPC_TIMEOUT_MS)

function connected(prepare: (asked: AskedToSign) => SignRequest | Promise<SignRequest>) {
  return async (asked: AskedToSign) => {
    await asked.connect()
    return prepare(asked)
  }
}

/** Only among the networks that the app knows. */
function switchChain(asked: Asked): null {
  const { chainId = '0' } = Object(listOf(asked)[0]) as { chainId?: unknown }
  const key = keyOfChainId(Number.parseInt(String(chainId), 16))
  if (!key) throw new Error('这个应用需要的网络暂不支持')
  asked.switchChain(key)
  return null
}

const chainName = (chain: string) => getChain(chain)?.name ?? chain

function signMessage(asked: AskedToSign): SignRequest {
  const { t, chain, host, keys, userId, wallet } = asked
  const message = textOf(listOf(asked)[0])
  const preview = msgPreview(message)
  const signsIn = isSignIn(preview)
  const domain = siweDomain(preview)
  const isElsewhere = domain !== null && domain !== host
  const site = domain || host || '-'

  const rows: (Row | false)[] = [
    isElsewhere && {
      k: t('风险'),
      v: t('要登录的网站和当前页面不一致,可能是钓鱼网站'),
      warn: true,
      isSentence: true,
    },
    { k: t('网络'), v: chainName(chain) },
    signsIn && { k: t('操作'), v: `${t('登录')} ${site}`, warn: isElsewhere },
    isElsewhere && { k: t('请求网站'), v: host || '-', warn: true },
    { k: t('签名消息'), v: preview },
  ]
  return {
    title: t(signsIn ? '登录签名' : '消息签名'),
    rows: rows.filter((row) => row !== false),
    danger: isElsewhere,
    needAck: isElsewhere,
    kind: 'sign',
    async run() {
      const command = { chain, message, userId, wallet: walletRef(wallet) }
      const answer = await keys.call('personalSign', command)
      return answer.signature
    },
  }
}

async function signTypedData(asked: AskedToSign): Promise<SignRequest> {
  const { t, chain, host, keys, userId, wallet } = asked
  const [, data] = listOf(asked)
  // What is shown and what is signed are read from the same text.
  const typedData = typeof data === 'string' ? data : (JSON.stringify(data) ?? '')
  const source = { chain, chainName: chainName(chain), chainId: chainIdOf(chain), host }
  const { title, headline, rows, warnings, isPermit } = await typedDataView(typedData, source, t)
  return {
    title,
    headline,
    rows: [
      ...warnings.map((text) => ({ k: t('风险'), v: t(text), warn: true, isSentence: true })),
      ...rows,
    ],
    danger: warnings.length > 0,
    needAck: warningsNeedAck(warnings),
    kind: isPermit ? 'approval' : 'sign',
    async run() {
      const command = { typedData, userId, wallet: walletRef(wallet) }
      const answer = await keys.call('signTypedData', command)
      return answer.signature
    },
    failure: '当前版本暂不支持该签名方式',
  }
}

async function sendTransaction(asked: AskedToSign): Promise<SignRequest> {
  const { t, chain, address, vxIntent } = asked
  const tx = readTransaction(listOf(asked)[0])
  const { title, view } = await decodeEvmTx(chain, tx, address, t)
  return {
    title,
    tx: view,
    rows: [],
    danger: view.risks.length > 0,
    needAck: warningsNeedAck(view.risks),
    vxIntent,
    kind: view.isApprove ? 'approval' : 'contract',
    run: () => send(asked, tx),
  }
}

async function send(asked: AskedToSign, { to, data, value, gas }: EvmTransaction) {
  const { chain, address, keys, userId, wallet } = asked
  const authorizeId = isSponsoredChain(await asked.gasStatus, chain)
    ? await authorizeGas({ chain, biz: 'dapp', fromAddress: address, walletId: wallet.id })
    : undefined
  const call = {
    chain,
    to,
    data,
    value: String(value),
    gas: gas?.toString(),
    userId,
    wallet: walletRef(wallet),
  }
  const { txHash } = await keys.call('evmCall', call)
  if (authorizeId) Gas.settle(authorizeId, txHash).catch(() => {}) // the transaction is on its way
  return txHash
}
