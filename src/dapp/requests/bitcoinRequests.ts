/*
 * Prepares what a site can ask of a Bitcoin wallet: signing a message or sending coins. Both
 * handlers turn the raw parameters into a sheet to show plus a run() that does the work with the
 * same values. Bad payment data throw while the sheet is being prepared, so such a payment never
 * gets as far as run().
 */
import { addressOn } from '../../chains/addressOn'
import { loadChainCodecs } from '../../chains/chainCodecs'
import { fromBaseUnits } from '../../format/amounts'
import { defaultMaxFee, payAgreed } from '../../wallet/fees/agreedFee'
import { estimateFee } from '../../wallet/fees/estimateFee'
import { followUp } from '../../wallet/send/followUp'
import { walletRef } from '../../wallet/send/walletRef'
import { messageSheet } from './messages'
import {
  connectPage,
  type FamilyRequests,
  paramsOf,
  type SigningSiteRequest,
  type SignRequest,
  textOf,
} from './signRequest'

export const bitcoinRequests: FamilyRequests = {
  signing: { btcSignMessage: signMessage, btcSend: send },
  plain: { connect: connectPage },
}

function signMessage(request: SigningSiteRequest): SignRequest {
  const { t, keys, userId, wallet } = request
  const message = textOf(paramsOf(request).message)
  // A wallet without a Taproot address yields an empty text here. The sheet and the signing call
  // share this one value.
  const address = wallet.addresses?.BTC_TR ?? ''
  return {
    title: t('BTC 消息签名'),
    ...messageSheet(request, {
      network: 'Bitcoin',
      preview: message, // signed as text, even if it looks like hexadecimal data
      more: [{ k: t('地址'), v: address, form: 'address' }],
    }),
    run: () => keys.call('btcSignMessage', { userId, walletId: wallet.id, message, address }),
  }
}

async function send(request: SigningSiteRequest): Promise<SignRequest> {
  const { t, keys, userId, wallet } = request
  const { satoshis, toAddress } = paramsOf(request)
  const { isAddress } = await loadChainCodecs()
  const to = textOf(toAddress)
  if (!isAddress('BTC', to)) throw new Error('收款地址有误,请核对每个字符')
  // Number.isSafeInteger() does not convert, so a text such as "1000" is refused, as are
  // fractions, zero, negative values and anything above 2^53 - 1. That is also why BigInt() below
  // cannot throw.
  if (!Number.isSafeInteger(satoshis) || Number(satoshis) <= 0) throw new Error('交易数据无法识别')
  // One bitcoin has 10^8 satoshis, so 150000 of them are 0.0015 BTC.
  const amount = fromBaseUnits(BigInt(Number(satoshis)), 8)
  // Only our own pages are known to use this address for deposits.
  const note = request.isTrusted
    ? '这是借贷平台的抵押存款地址(非你自己的地址),款项将由平台托管桥用于放款'
    : '比特币转出后无法撤回,请核对收款地址'
  return {
    title: t('发送 BTC'),
    rows: [
      { k: t('网络'), v: 'Bitcoin (Taproot)' },
      { k: t('金额'), v: `${amount} BTC` },
      { k: t('收款地址'), v: to, form: 'address' },
      { k: t('说明'), v: t(note), form: 'sentence' },
    ],
    kind: 'sign',
    async run() {
      const chain = 'BTC_TR'
      const command = { chain, token: 'BTC', to, amount, userId, wallet: walletRef(wallet) }
      const from = addressOn(wallet, chain)
      // The fee is estimated at the time of payment, not when the sheet is prepared. Without an
      // estimate, defaultMaxFee() gets undefined as the amount.
      const estimate = await estimateFee(chain, true, { from, to })
      // The agreed values are spread last, so they win over fields of the same name in the
      // command.
      const { txHash } = await payAgreed(chain, defaultMaxFee(chain, estimate?.amount), (agreed) =>
        keys.call('send', { ...command, ...agreed }),
      )
      // Report the payment, so that the user gets no notification about it.
      followUp({ chain, hash: txHash, symbol: 'BTC', amount, from, to })
      return { txid: txHash }
    },
  }
}
