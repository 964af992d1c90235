import { Gas, type GasQuote } from '../../api/wallet'
import { loadChainCodecs } from '../../chains/chainCodecs'
import { authorizeGas, settleGas } from '../../wallet/authorizeGas'
import { payAgreed } from '../../wallet/fees/agreedFee'
import { isSponsoredChain } from '../../wallet/send/rules/sponsorship'
import { walletRef } from '../../wallet/send/walletRef'
import { chainIdOf } from '../browser/chainIds'
import { CODES, failure } from '../protocol'
import { decodeEvmTx, type EvmTransaction, readTransaction } from './evmTransaction'
import { warningsNeedAck } from './riskWarnings'
import { type AskedToSign, listOf, type SignRequest } from './signRequest'
import { coinsOf, estimateTxFee, type TxFee } from './txFee'

export const sendTransaction = async (asked: AskedToSign): Promise<SignRequest> =>
  confirmTransaction(asked, await transactionOf(asked, listOf(asked)[0]))

/** Refuses what could only be signed as something else than the page asked for. */
export async function transactionOf({ address, chain }: AskedToSign, request: unknown) {
  const tx = readTransaction(request, { address, chainId: chainIdOf(chain) })
  const { isAddress } = await loadChainCodecs()
  if (tx.to && !isAddress('EVM', tx.to)) {
    throw failure(CODES.invalid, '收款地址有误,请核对每个字符')
  }
  return tx
}

export async function confirmTransaction(
  asked: AskedToSign,
  tx: EvmTransaction,
): Promise<SignRequest> {
  const { t, chain, address, vxIntent } = asked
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

function callOf(
  { chain, userId, wallet }: AskedToSign,
  { to, data, value, gas }: EvmTransaction,
  estimate: TxFee,
) {
  const known = estimate && estimate !== 'fails' ? estimate.gas : 0n
  return {
    chain,
    to: to || undefined,
    data,
    value: String(value),
    // Pages name less than it takes, too.
    gas: gas === undefined ? undefined : String(known > gas ? known : gas),
    userId,
    wallet: walletRef(wallet),
  }
}

/** Shown like sending: whoever gets the signature can send it. */
export async function signTransaction(asked: AskedToSign): Promise<SignRequest> {
  const { t, chain, keys } = asked
  const tx = await transactionOf(asked, listOf(asked)[0])
  const shown = await confirmTransaction(asked, tx)
  return {
    ...shown,
    title: t('交易签名(不广播)'),
    async run() {
      const fee = await shown.tx?.fee
      const call = callOf(asked, tx, fee ?? null)
      const answer = await payAgreed(chain, coinsOf(fee), (agreed) =>
        keys.call('evmSign', { ...call, ...agreed }),
      )
      return answer.signedTransaction
    },
  }
}

async function send(
  asked: AskedToSign,
  tx: EvmTransaction,
  estimate: TxFee,
  sponsorship: GasQuote | null,
) {
  const authorizeId = await authorize(asked, estimate, sponsorship)
  // Whoever was promised that it is free is asked before it costs anything.
  const shown = sponsorship && !authorizeId ? 0 : coinsOf(estimate)
  const { chain, keys } = asked
  const call = callOf(asked, tx, estimate)
  const { txHash } = await payAgreed(chain, shown, (agreed) =>
    keys.call('evmCall', { ...call, ...agreed }),
  )
  if (authorizeId) settleGas(authorizeId, txHash)
  return txHash
}
