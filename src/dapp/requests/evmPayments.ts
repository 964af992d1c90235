import type { Approval } from '../../../workers/chains/assets'
import { methodName, readCall } from '../../../workers/chains/readCall'
import { unknownResult, worstOf } from '../../../workers/chains/simulationResult'
import type { Terms } from '../../../workers/chains/terms'
import { Gas, type GasQuote } from '../../api/wallet'
import { loadChainCodecs } from '../../chains/chainCodecs'
import { withGasPaid } from '../../wallet/authorizeGas'
import { cc } from '../../wallet/config/clientConfig'
import { spenderName } from '../../wallet/config/knownSpenders'
import { defaultMaxFee, payAgreed } from '../../wallet/fees/agreedFee'
import { isSponsoredChain } from '../../wallet/send/rules/sponsorship'
import { walletRef } from '../../wallet/send/walletRef'
import { chainIdOf } from '../browser/chainIds'
import { CODES, failure } from '../protocol'
import { type EvmTransaction, readTransaction } from './evmTransaction'
import { reportSitePayment } from './reportSitePayment'
import { PAYS_CONTRACT } from './riskWarnings'
import { listOf, type Row, type SigningSiteRequest, type SignRequest } from './signRequest'
import { coinsOf, estimateTxFee, type TxFee } from './txFee'

export const sendTransaction = async (request: SigningSiteRequest): Promise<SignRequest> =>
  confirmTransaction(request, await transactionOf(request, listOf(request)[0]))

/** Reads a request. Throws if the signed transaction would differ from it. */
export async function transactionOf({ address, chain }: SigningSiteRequest, transaction: unknown) {
  const tx = readTransaction(transaction, { address, chainId: chainIdOf(chain) })
  const { isAddress } = await loadChainCodecs()
  if (tx.to && !isAddress('EVM', tx.to)) {
    throw failure(CODES.invalid, '收款地址有误,请核对每个字符')
  }
  return tx
}

export function confirmTransaction(request: SigningSiteRequest, tx: EvmTransaction): SignRequest {
  const { t, chain, address, vxIntent, wallet } = request
  const { to, data } = tx
  const call = { from: address, to: to || undefined, data, value: tx.value }
  const { isAll, ...decoded } = readCall(call)
  const simulation = request.keys
    .call('evmSimulate', { chain, ...call, value: String(tx.value) })
    .catch(() => (isAll ? decoded : worstOf(decoded, unknownResult)))
  const fee = estimateTxFee(chain, address, tx)
  const sponsorship = quoteSponsorship(request, fee)
  const paysKnownContract =
    isAll && decoded.recipients.some((recipient) => spenderName(recipient) !== null)
  const details: (Row | false)[] = [
    { k: t('使用的钱包'), v: address, form: 'address', tag: wallet.label || 'My Wallet' },
    !!to &&
      data !== '0x' && {
        k: t('交互合约'),
        v: to,
        form: 'address',
        tag: spenderName(to) ?? undefined,
      },
    data !== '0x' && { k: t('操作'), v: to ? actionName(data) : t('部署合约') },
    data !== '0x' && { k: t('原始数据'), v: data, form: 'data' },
  ]
  return {
    title: t(titleOf(to, decoded.approvals)),
    risks: paysKnownContract ? [PAYS_CONTRACT] : [],
    transaction: { chain, owner: address, contract: to, simulation, fee, sponsorship },
    rows: [],
    details: details.filter((row) => row !== false),
    vxIntent,
    kind: decoded.approvals.length > 0 ? 'approval' : 'contract',
    async run(terms) {
      const hash = await send(request, tx, terms, await fee, await sponsorship)
      void reportSitePayment({ chain, hash, from: address, to }, simulation)
      return hash
    },
  }
}

function titleOf(to: string, approvals: Approval[]): string {
  if (!to) return '部署合约'
  if (approvals.some(({ tokenId, units }) => tokenId === 'all' && units !== '0'))
    return '确认授权全部 NFT'
  return approvals.length > 0 ? '确认授权额度' : '确认交易'
}

/**
 * Returns the name of the called method, or its selector. The service only names methods that the
 * app doesn't know.
 */
const actionName = (data: string) =>
  methodName(data) ?? cc().selectorNames[data.slice(0, 10)] ?? data.slice(0, 10)

/**
 * A fee of this many times the usual one needs its own confirmation, because users overlook a row
 * in a sheet.
 */
const HIGH_FEE_FACTOR = 10

/** Returns the fee that a user has confirmed by reading the row. Undefined if it is unusually high. */
const readFee = (chain: string, fee = Infinity) =>
  defaultMaxFee(chain, fee / HIGH_FEE_FACTOR) === undefined ? undefined : fee

/** Asks whether the service pays the network fee. Returns null if the user does. */
async function quoteSponsorship(
  { chain, gasStatus }: SigningSiteRequest,
  estimate: Promise<TxFee>,
): Promise<GasQuote | null> {
  const fee = await estimate
  // Without an estimate, the service would charge for a much more expensive transaction.
  if (!fee || !isSponsoredChain(await gasStatus, chain)) return null
  const quote = await Gas.quote({ chain, biz: 'dapp', estGasNative: fee.coins }).catch(() => null)
  return quote?.ok ? quote : null
}

function callOf(
  { chain, userId, wallet }: SigningSiteRequest,
  { to, data, value, gas }: EvmTransaction,
  estimate: TxFee,
) {
  const known = estimate?.gas ?? 0n
  return {
    chain,
    to: to || undefined,
    data,
    value: String(value),
    // Some sites set a gas limit that is too low.
    gas: gas === undefined ? undefined : String(known > gas ? known : gas),
    userId,
    wallet: walletRef(wallet),
  }
}

/** Shows the same sheet as for sending, because a site can send the signed transaction itself. */
export async function signTransaction(request: SigningSiteRequest): Promise<SignRequest> {
  const { t, chain, keys } = request
  const tx = await transactionOf(request, listOf(request)[0])
  const shown = confirmTransaction(request, tx)
  return {
    ...shown,
    title: t('交易签名(不广播)'),
    risks: ['签名后不会过期,对方可以等你有更多资产时再发出', ...(shown.risks ?? [])],
    async run(terms) {
      const fee = (await shown.transaction?.fee) ?? null
      const call = { ...callOf(request, tx, fee), terms }
      const answer = await payAgreed(chain, readFee(chain, coinsOf(fee)), (agreed) =>
        keys.call('evmSign', { ...call, ...agreed }),
      )
      return answer.signedTransaction
    },
  }
}

async function send(
  request: SigningSiteRequest,
  tx: EvmTransaction,
  terms: Terms,
  estimate: TxFee,
  sponsorship: GasQuote | null,
) {
  const { chain, address: fromAddress, wallet, keys } = request
  const call = { ...callOf(request, tx, estimate), terms }
  const gas = sponsorship && estimate && { estGasNative: estimate.coins, walletId: wallet.id }
  const { txHash } = await withGasPaid(
    gas ? { chain, biz: 'dapp', fromAddress, ...gas } : undefined,
    (fee = gas ? coinsOf(estimate) : readFee(chain, coinsOf(estimate))) =>
      payAgreed(chain, fee, (agreed) => keys.call('evmCall', { ...call, ...agreed })),
  )
  return txHash
}
