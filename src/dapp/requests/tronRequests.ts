import { loadChainCodecs } from '../../chains/chainCodecs'
import { walletRef } from '../../wallet/send/walletRef'
import { checkSigner } from './evmTransaction'
import { isUnreadable, messageSheet, msgPreview } from './messages'
import { reportSitePayment } from './reportSitePayment'
import {
  type Asked,
  type AskedToSign,
  connectPage,
  type FamilyRequests,
  paramsOf,
  type SignRequest,
  textOf,
} from './signRequest'
import { tronRows } from './tronRows'

export const tronRequests: FamilyRequests = {
  signing: { signMessage, sign },
  plain: {
    connect: connectPage,
    /** Needs no confirmation, because the user has confirmed the signature. */
    async broadcast(asked) {
      const signedTx = Object(paramsOf(asked).signedTx) as { raw_data_hex?: string }
      const { txid } = await asked.keys.call('tronBroadcast', { signedTx })
      void tellSent(asked, txid, signedTx.raw_data_hex).catch(() => {}) // the payment itself has succeeded
      return { txid }
    },
  },
}

async function tellSent({ keys }: Asked, hash: string, rawDataHex?: string) {
  const { readTronTransaction } = await loadChainCodecs()
  const { owner } = readTronTransaction(rawDataHex)
  await reportSitePayment(
    { chain: 'TRX', hash, from: owner },
    keys.call('tronForesee', { rawDataHex }),
  )
}

function signMessage(asked: AskedToSign): SignRequest {
  const { t, keys, userId, wallet } = asked
  const message = textOf(paramsOf(asked).message)
  const isHex = paramsOf(asked).isHex === true
  if (isHex && !/^(0x)?([0-9a-f]{2})+$/i.test(message)) throw new Error('不支持该请求')
  return {
    title: t('TRON 消息签名'),
    ...messageSheet(asked, {
      network: 'TRON',
      preview: isHex ? msgPreview(message) : message,
      isUnreadable: isUnreadable(isHex ? `0x${message.replace(/^0x/i, '')}` : message),
    }),
    run() {
      const command = { chain: 'TRX', message, isHex, userId, wallet: walletRef(wallet) }
      return keys.call('personalSign', command)
    },
  }
}

/** The sheet shows the bytes that get signed, and ignores the site's own description. */
async function sign(asked: AskedToSign): Promise<SignRequest> {
  const { t, keys, userId, wallet } = asked
  const transaction = Object(paramsOf(asked).transaction) as { raw_data_hex?: string }
  const { readTronTransaction } = await loadChainCodecs()
  const action = readTronTransaction(transaction.raw_data_hex)
  checkSigner(action.owner, wallet.addresses?.TRX ?? '')
  const foreseen = await keys.call('tronForesee', { rawDataHex: transaction.raw_data_hex })
  const isApproval = !!foreseen.rights?.length
  return {
    title: t(isApproval ? '确认授权额度' : 'TRON 交易签名'),
    transaction: { chain: 'TRX', owner: action.owner, foreseen: Promise.resolve(foreseen) },
    ...tronRows(action, t),
    kind: isApproval ? 'approval' : 'contract',
    run(terms) {
      const command = { userId, wallet: walletRef(wallet), unsignedTx: transaction, terms }
      return keys.call('tronSignTx', command)
    },
  }
}
