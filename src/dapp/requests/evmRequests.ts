import { loadChainCodecs } from '../../chains/chainCodecs'
import { isSignIn, siweAccount } from '../../links/siteNames'
import { evmRpcCall } from '../../wallet/evmRpc'
import { findNetwork } from '../../wallet/pickers/customNetworks'
import { walletRef } from '../../wallet/send/walletRef'
import { chainIdOf, keyOfChainId } from '../browser/chainIds'
import { CODES, failure } from '../protocol'
import { callsStatus, capabilities, sendCalls, showCallsStatus } from './evmCalls'
import { sendTransaction } from './evmPayments'
import { checkSigner } from './evmTransaction'
import { isUnreadable, messageSheet, msgPreview } from './messages'
import {
  type Asked,
  type AskedToSign,
  type FamilyRequests,
  listOf,
  type SignRequest,
  textOf,
} from './signRequest'
import { isSignable, isSignableList } from './typedDataForm'
import { listView, typedDataView } from './typedDataView'

const UNSUPPORTED = '当前版本暂不支持该签名方式'
const RPC_TIMEOUT_MS = 12_000
const PERMISSIONS = [{ parentCapability: 'eth_accounts' }]

export const evmRequests: FamilyRequests = {
  signing: {
    personal_sign: signMessage,
    eth_signTypedData: signTypedData,
    eth_signTypedData_v3: signTypedData,
    eth_signTypedData_v4: signTypedData,
    eth_sendTransaction: sendTransaction,
  },
  series: { wallet_sendCalls: sendCalls },
  plain: {
    eth_accounts: async (asked) =>
      asked.address && (await asked.isConnected()) ? [asPagesKnow(asked.address)] : [],
    eth_requestAccounts: async (asked) => {
      if (!asked.address) {
        asked.invite()
        return []
      }
      return [await showAccount(asked)]
    },
    eth_chainId: ({ chain }) => `0x${chainIdOf(chain).toString(16)}`,
    net_version: ({ chain }) => String(chainIdOf(chain)),
    wallet_requestPermissions: async (asked) => {
      await showAccount(asked)
      return PERMISSIONS
    },
    wallet_getPermissions: async (asked) => ((await asked.isConnected()) ? PERMISSIONS : []),
    wallet_revokePermissions: async (asked) => {
      await asked.disconnect()
      asked.page.inject(accountsScript())
      return null
    },
    wallet_getCapabilities: capabilities,
    wallet_getCallsStatus: callsStatus,
    wallet_showCallsStatus: showCallsStatus,
    wallet_watchAsset: () => true,
    personal_ecRecover: recoverSigner,
    wallet_switchEthereumChain: switchChain,
    wallet_addEthereumChain: switchChain,
    eth_sign: () => {
      throw failure(CODES.unsupported, '为了资金安全，该签名方式已禁用')
    },
    // The node has no keys, so this always fails, as sites expect.
    eth_signTransaction: async (asked) => {
      await asked.connect()
      return forwardRpc(asked)
    },
  },
}

/**
 * Tells a page which address it may see. Only reports changes, because some pages answer each event
 * with another request.
 */
const accountsScript = (address?: string) => `try {
  var vxIsNew = !window.ethereum || window.ethereum.selectedAddress !== ${JSON.stringify(address ?? null)};
  if (window.ethereum) window.ethereum.selectedAddress = ${JSON.stringify(address ?? null)};
  if (vxIsNew && window.__vxEmit) __vxEmit('accountsChanged', ${JSON.stringify(address ? [address] : [])});
} catch (e) {}
true`

/** In lower case, because sites compare it with recovered addresses. */
const asPagesKnow = (address: string) => address.toLowerCase()

async function showAccount(asked: Asked): Promise<string> {
  const address = asPagesKnow(await asked.connect())
  asked.page.inject(accountsScript(address))
  return address
}

/** Methods that only wallets implement. */
const OF_WALLETS = /^(wallet_|personal_|metamask_|eth_(getEncryptionPublicKey|decrypt)$)/

/** Forwards all other methods to the node. */
export function forwardRpc(asked: Asked) {
  if (OF_WALLETS.test(asked.method)) throw failure(CODES.unsupported, '该操作暂不支持')
  return evmRpcCall(asked.chain, asked.method, listOf(asked), RPC_TIMEOUT_MS)
}

/** Only switches between networks that the app knows. */
function switchChain(asked: Asked): null {
  const { chainId = '0' } = Object(listOf(asked)[0]) as { chainId?: unknown }
  const key = keyOfChainId(Number.parseInt(String(chainId), 16))
  if (!key) throw failure(CODES.unknownChain, '这个应用需要的网络暂不支持')
  asked.switchChain(key)
  return null
}

const chainName = (chain: string) => findNetwork(chain)?.name ?? chain

/** Accepts both orders of the parameters. */
async function messageOf(asked: Asked): Promise<[string, unknown]> {
  const [first, second] = listOf(asked)
  const { isAddress } = await loadChainCodecs()
  const isAccount = (value: unknown) => typeof value === 'string' && isAddress('EVM', value)
  return isAccount(first) && second !== undefined && !isAccount(second)
    ? [textOf(second), first]
    : [textOf(first), second]
}

async function recoverSigner(asked: Asked): Promise<string> {
  const [message, signature] = listOf(asked).map(textOf)
  const command = { message: message ?? '', signature: signature ?? '' }
  const { address } = await asked.keys.call('messageSigner', command).catch(() => {
    throw failure(CODES.invalid, '签名无效')
  })
  return asPagesKnow(address)
}

async function signMessage(asked: AskedToSign): Promise<SignRequest> {
  const { t, chain, keys, userId, wallet } = asked
  const [message, signer] = await messageOf(asked)
  checkSigner(signer, asked.address)
  // Without 0x, the signer treats hexadecimal digits as text.
  const preview = message.startsWith('0x') ? msgPreview(message) : message
  checkSigner(siweAccount(preview), asked.address)
  return {
    title: t(isSignIn(preview) ? '登录签名' : '消息签名'),
    ...messageSheet(asked, {
      network: chainName(chain),
      preview,
      isUnreadable: isUnreadable(message),
    }),
    async run() {
      const command = { chain, message, userId, wallet: walletRef(wallet) }
      const answer = await keys.call('personalSign', command)
      return answer.signature
    },
  }
}

async function signTypedData(asked: AskedToSign): Promise<SignRequest> {
  const { keys, userId, wallet } = asked
  const [first, second] = listOf(asked)
  // The oldest form is a list of values, with the account as the last parameter.
  const isList = asked.method === 'eth_signTypedData' && Array.isArray(first)
  const [signer, data] = isList ? [second, first] : [first, second]
  // The sheet and the signer read the same text.
  const typedData = textOf(typeof data === 'string' ? data : (JSON.stringify(data) ?? ''))
  if (!(isList ? isSignableList(first) : isSignable(typedData))) {
    throw failure(CODES.invalid, UNSUPPORTED)
  }
  checkSigner(signer, asked.address)
  const view = isList ? listView(first, asked) : await typedDataView(typedData, asked)
  const { warnings, isPermit, ...shown } = view
  return {
    ...shown,
    risks: warnings,
    kind: isPermit ? 'approval' : 'sign',
    async run() {
      const command = { typedData, userId, wallet: walletRef(wallet) }
      const answer = await keys.call('signTypedData', command)
      return answer.signature
    },
  }
}
