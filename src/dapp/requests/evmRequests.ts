import { Gas, type GasQuote } from '../../api/wallet'
import { getChain } from '../../chains/catalogue'
import { loadChainCodecs } from '../../chains/chainCodecs'
import { isSignIn, siweAccount, siweDomain } from '../../links/siteNames'
import { authorizeGas, settleGas } from '../../wallet/authorizeGas'
import { evmRpcCall } from '../../wallet/evmRpc'
import { payAgreed } from '../../wallet/fees/agreedFee'
import { isSponsoredChain } from '../../wallet/send/rules/sponsorship'
import { walletRef } from '../../wallet/send/walletRef'
import { chainIdOf, keyOfChainId } from '../browser/chainIds'
import { CODES, failure } from '../protocol'
import { checkSigner, decodeEvmTx, type EvmTransaction, readTransaction } from './evmTransaction'
import { msgPreview } from './messages'
import { warningsNeedAck } from './riskWarnings'
import {
  type Asked,
  type AskedToSign,
  type FamilyRequests,
  type Row,
  type SignRequest,
  textOf,
} from './signRequest'
import { coinsOf, estimateTxFee, type TxFee } from './txFee'
import { isSignable } from './typedDataForm'
import { typedDataView } from './typedDataView'

const UNSUPPORTED = '当前版本暂不支持该签名方式'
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
      if (!asked.address) {
        asked.invite()
        return []
      }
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
    wallet_revokePermissions: async (asked) => {
      await asked.disconnect()
      asked.page.inject(accountsScript())
      return null
    },
    wallet_watchAsset: () => true,
    wallet_switchEthereumChain: switchChain,
    wallet_addEthereumChain: switchChain,
    eth_sign: () => {
      throw failure(CODES.unsupported, '为了资金安全，该签名方式已禁用')
    },
    // Only the node is asked, and it has no keys.
    eth_signTransaction: async (asked) => {
      await asked.connect()
      return forwardRpc(asked)
    },
  },
}

/** Tells a page which address it may see, if any. */
const accountsScript = (address?: string) => `try {
  if (window.ethereum) window.ethereum.selectedAddress = ${JSON.stringify(address ?? null)};
  if (window.__vxEmit) __vxEmit('accountsChanged', ${JSON.stringify(address ? [address] : [])});
} catch (e) {}
true`

const listOf = ({ params }: Asked): unknown[] => (Array.isArray(params) ? params : [])

/** Methods of other wallets, of which a node knows nothing. */
const OF_WALLETS = /^(wallet_|personal_|metamask_|eth_(getEncryptionPublicKey|decrypt)$)/

/** Everything a wallet has no say in. */
export function forwardRpc(asked: Asked) {
  if (OF_WALLETS.test(asked.method)) throw failure(CODES.unsupported, '该操作暂不支持')
  return evmRpcCall(asked.chain, asked.method, listOf(asked), RPC_TIMEOUT_MS)
}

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
  if (!key) {
    throw failure(CODES.unknownChain, '这个应用需要的网络暂不支持')
  }
  asked.switchChain(key)
  return null
}

const chainName = (chain: string) => getChain(chain)?.name ?? chain

/** Some pages name the account first. */
async function messageOf(asked: Asked): Promise<[string, unknown]> {
  const [first, second] = listOf(asked)
  const { isAddress } = await loadChainCodecs()
  const isAccount = (value: unknown) => typeof value === 'string' && isAddress('EVM', value)
  return isAccount(first) && second !== undefined && !isAccount(second)
    ? [textOf(second), first]
    : [textOf(first), second]
}

async function signMessage(asked: AskedToSign): Promise<SignRequest> {
  const { t, chain, host, keys, userId, wallet } = asked
  const [message, signer] = await messageOf(asked)
  checkSigner(signer, asked.address)
  const preview = msgPreview(message)
  const signsIn = isSignIn(preview)
  checkSigner(siweAccount(preview), asked.address)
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
  const [signer, data] = listOf(asked)
  // What is shown and what is signed are read from the same text.
  const typedData = typeof data === 'string' ? data : (JSON.stringify(data) ?? '')
  // The old form names the account last, and nobody checks there for whom a signature is.
  if (Array.isArray(signer)) throw failure(CODES.unsupported, UNSUPPORTED)
  if (!isSignable(typedData)) throw failure(CODES.invalid, UNSUPPORTED)
  checkSigner(signer, asked.address)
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
    failure: UNSUPPORTED,
  }
}

async function sendTransaction(asked: AskedToSign): Promise<SignRequest> {
  const { t, chain, address, vxIntent } = asked
  const tx = readTransaction(listOf(asked)[0], { address, chainId: chainIdOf(chain) })
  const { isAddress } = await loadChainCodecs()
  if (tx.to && !isAddress('EVM', tx.to)) {
    throw failure(CODES.invalid, '收款地址有误,请核对每个字符')
  }
  const { title, view } = await decodeEvmTx(chain, tx, address, t)
  const fee = estimateTxFee(view)
  const sponsorship = quoteSponsorship(asked, fee)
  return {
    title,
    tx: { view, fee, sponsorship },
    rows: [],
    danger: view.risks.length > 0,
    needAck: warningsNeedAck(view.risks),
    vxIntent,
    kind: view.isApprove ? 'approval' : 'contract',
    run: async () => send(asked, tx, await fee, await sponsorship),
  }
}

/** On what terms the service pays the fee; null when the user pays. */
async function quoteSponsorship(
  { chain, gasStatus }: AskedToSign,
  estimate: Promise<TxFee>,
): Promise<GasQuote | null> {
  const fee = await estimate
  // Without an estimate the service would charge for a far dearer transaction.
  if (!fee || fee === 'fails' || !isSponsoredChain(await gasStatus, chain)) return null
  const quote = await Gas.quote({ chain, biz: 'dapp', estGasNative: fee.coins }).catch(() => null)
  return quote?.ok ? quote : null
}

async function authorize(asked: AskedToSign, fee: TxFee, quote: GasQuote | null) {
  if (!quote || !fee || fee === 'fails') return undefined
  const { chain, address, wallet } = asked
  return authorizeGas({
    chain,
    biz: 'dapp',
    estGasNative: fee.coins,
    fromAddress: address,
    walletId: wallet.id,
  })
}

async function send(
  asked: AskedToSign,
  transaction: EvmTransaction,
  fee: TxFee,
  sponsorship: GasQuote | null,
) {
  const authorizeId = await authorize(asked, fee, sponsorship)
  // Whoever was promised that it is free is asked before it costs anything.
  const shown = sponsorship && !authorizeId ? 0 : coinsOf(fee)
  const { chain, keys, userId, wallet } = asked
  const { to, data, value, gas } = transaction
  const call = {
    chain,
    to: to || undefined,
    data,
    value: String(value),
    gas: gas?.toString(),
    userId,
    wallet: walletRef(wallet),
  }
  const { txHash } = await payAgreed(chain, shown, (fee) => keys.call('evmCall', { ...call, fee }))
  if (authorizeId) settleGas(authorizeId, txHash)
  return txHash
}
