/*
 * Maps the EVM methods that a page can call to their handlers. Those under signing check the
 * request and return a sheet, whose run signs or sends once the user agrees. The batch of calls
 * under series opens several sheets, and those under plain answer without a signing sheet.
 * Handlers that reveal the address to a new site go through showAccount, which connects and also
 * updates the page's provider. forwardRpc passes other methods to the node, but refuses those that
 * belong to a wallet.
 */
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
  type FamilyRequests,
  listOf,
  type SigningSiteRequest,
  type SignRequest,
  type SiteRequest,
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
    // The address is only shown to a connected site. Others get an empty list, as if there were no
    // wallet.
    eth_accounts: async (request) =>
      request.address && (await request.isConnected()) ? [formatForSites(request.address)] : [],
    eth_requestAccounts: async (request) => {
      // Without an address there is nothing to connect. The page gets an empty list, not an error.
      if (!request.address) {
        request.invite()
        return []
      }
      return [await showAccount(request)]
    },
    // Hexadecimal here but decimal in net_version: chain ID 56 is 0x38 and 56.
    eth_chainId: ({ chain }) => `0x${chainIdOf(chain).toString(16)}`,
    net_version: ({ chain }) => String(chainIdOf(chain)),
    wallet_requestPermissions: async (request) => {
      await showAccount(request)
      return PERMISSIONS
    },
    wallet_getPermissions: async (request) => ((await request.isConnected()) ? PERMISSIONS : []),
    wallet_revokePermissions: async (request) => {
      await request.disconnect()
      // Comes after the disconnection, so a page that reacts to the event with eth_accounts gets
      // an empty list.
      request.page.inject(accountsScript())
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
    eth_signTransaction: async (request) => {
      // A site without a connection has to ask for one first, so the node's error only reaches
      // connected sites.
      await request.connect()
      return forwardRpc(request)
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
const formatForSites = (address: string) => address.toLowerCase()

async function showAccount(request: SiteRequest): Promise<string> {
  const address = formatForSites(await request.connect())
  request.page.inject(accountsScript(address))
  return address
}

/** Methods that only wallets implement. */
const WALLET_METHOD = /^(wallet_|personal_|metamask_|eth_(getEncryptionPublicKey|decrypt)$)/

/** Forwards all other methods to the node. */
export function forwardRpc(request: SiteRequest) {
  // Keeps requests meant for a wallet away from the node. eth_decrypt is refused, while eth_call
  // passes.
  if (WALLET_METHOD.test(request.method)) throw failure(CODES.unsupported, '该操作暂不支持')
  return evmRpcCall(request.chain, request.method, listOf(request), RPC_TIMEOUT_MS)
}

/** Only switches between networks that the app knows. */
function switchChain(request: SiteRequest): null {
  // wallet_addEthereumChain ends here too, and its other fields, such as the RPC addresses, are
  // not read. Both 0x38 and 38 are taken as hexadecimal and give 56.
  const { chainId = '0' } = Object(listOf(request)[0]) as { chainId?: unknown }
  const key = keyOfChainId(Number.parseInt(String(chainId), 16))
  if (!key) throw failure(CODES.unknownChain, '这个应用需要的网络暂不支持')
  request.switchChain(key)
  return null
}

const chainName = (chain: string) => findNetwork(chain)?.name ?? chain

/** Accepts both orders of the parameters. */
async function messageOf(request: SiteRequest): Promise<[string, unknown]> {
  const [first, second] = listOf(request)
  const { isAddress } = await loadChainCodecs()
  const isAccount = (value: unknown) => typeof value === 'string' && isAddress('EVM', value)
  // Swaps only if the first value is an address and the second is something else. Two addresses,
  // or one alone, stay in the order of personal_sign, where the message comes first.
  return isAccount(first) && second !== undefined && !isAccount(second)
    ? [textOf(second), first]
    : [textOf(first), second]
}

async function recoverSigner(request: SiteRequest): Promise<string> {
  const [message, signature] = listOf(request).map(textOf)
  const command = { message: message ?? '', signature: signature ?? '' }
  // Whatever makes the command fail, the site is told that the signature is invalid.
  const { address } = await request.keys.call('messageSigner', command).catch(() => {
    throw failure(CODES.invalid, '签名无效')
  })
  return formatForSites(address)
}

async function signMessage(request: SigningSiteRequest): Promise<SignRequest> {
  const { t, chain, keys, userId, wallet } = request
  const [message, signer] = await messageOf(request)
  checkSigner(signer, request.address)
  // Without 0x, the signer treats hexadecimal digits as text.
  const preview = message.startsWith('0x') ? msgPreview(message) : message
  // A sign-in text names an account of its own, which must match too, even if the signer parameter
  // is right.
  checkSigner(siweAccount(preview), request.address)
  return {
    title: t(isSignIn(preview) ? '登录签名' : '消息签名'),
    ...messageSheet(request, {
      network: chainName(chain),
      preview,
      isUnreadable: isUnreadable(message),
    }),
    async run() {
      // Signs the message as received, not the preview.
      const command = { chain, message, userId, wallet: walletRef(wallet) }
      const answer = await keys.call('personalSign', command)
      return answer.signature
    },
  }
}

async function signTypedData(request: SigningSiteRequest): Promise<SignRequest> {
  const { keys, userId, wallet } = request
  const [first, second] = listOf(request)
  // The oldest form is a list of values, with the account as the last parameter.
  const isList = request.method === 'eth_signTypedData' && Array.isArray(first)
  const [signer, data] = isList ? [second, first] : [first, second]
  // The sheet and the signer read the same text.
  const typedData = textOf(typeof data === 'string' ? data : (JSON.stringify(data) ?? ''))
  // A list is checked as values, the structured form as text. This has to come before the view, so
  // that a repeated field or a number out of range doesn't reach a sheet.
  if (!(isList ? isSignableList(first) : isSignable(typedData))) {
    throw failure(CODES.invalid, UNSUPPORTED)
  }
  checkSigner(signer, request.address)
  const view = isList ? listView(first, request) : await typedDataView(typedData, request)
  // A permit is signed like a message but gives a spender rights, so it appears as an approval.
  const { warnings, isPermit, ...shown } = view
  return {
    ...shown,
    risks: warnings,
    kind: isPermit ? 'approval' : 'sign',
    async run() {
      // Passes on the string that was checked and shown. Serializing the data again could differ
      // from it.
      const command = { typedData, userId, wallet: walletRef(wallet) }
      const answer = await keys.call('signTypedData', command)
      return answer.signature
    },
  }
}
