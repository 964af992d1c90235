/*
 * Handles TRON requests from a site: signing a message, signing a transaction and broadcasting a
 * signed one. Signing returns a sheet whose run method calls the keys, and broadcasting is a
 * separate, later request that acts at once. Transactions are decoded from their raw hex, which
 * also goes to the simulation.
 */
import { loadChainCodecs } from '../../chains/chainCodecs'
import { walletRef } from '../../wallet/send/walletRef'
import { checkSigner } from './evmTransaction'
import { isUnreadable, messageSheet, msgPreview } from './messages'
import { reportSitePayment } from './reportSitePayment'
import {
  connectPage,
  type FamilyRequests,
  paramsOf,
  type SigningSiteRequest,
  type SignRequest,
  type SiteRequest,
  textOf,
} from './signRequest'
import { tronRows } from './tronRows'

export const tronRequests: FamilyRequests = {
  signing: { signMessage, sign },
  plain: {
    connect: connectPage,
    /** Needs no confirmation, because the user has confirmed the signature. */
    async broadcast(request) {
      // Object() turns a missing value into an empty object, so reading its fields gives undefined
      // instead of throwing.
      const signedTx = Object(paramsOf(request).signedTx) as { raw_data_hex?: string }
      const { txid } = await request.keys.call('tronBroadcast', { signedTx })
      void reportBroadcast(request, txid, signedTx.raw_data_hex).catch(() => {}) // the payment itself has succeeded
      return { txid }
    },
  },
}

/**
 * Takes the payer from the transaction's bytes and passes the simulation on as a promise, without
 * waiting for it first.
 */
async function reportBroadcast({ keys }: SiteRequest, hash: string, rawDataHex?: string) {
  const { readTronTransaction } = await loadChainCodecs()
  const { owner } = readTronTransaction(rawDataHex)
  await reportSitePayment(
    { chain: 'TRX', hash, from: owner },
    keys.call('tronSimulate', { rawDataHex }),
  )
}

function signMessage(request: SigningSiteRequest): SignRequest {
  const { t, keys, userId, wallet } = request
  const message = textOf(paramsOf(request).message)
  const isHex = paramsOf(request).isHex === true
  // Accepts only whole bytes with an optional 0x: "0x4869" passes, while "abc" with its odd digit
  // and a bare "0x" are refused.
  if (isHex && !/^(0x)?([0-9a-f]{2})+$/i.test(message)) throw new Error('不支持该请求')
  return {
    title: t('TRON 消息签名'),
    ...messageSheet(request, {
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
async function sign(request: SigningSiteRequest): Promise<SignRequest> {
  const { t, keys, userId, wallet } = request
  const transaction = Object(paramsOf(request).transaction) as { raw_data_hex?: string }
  const { readTronTransaction } = await loadChainCodecs()
  const action = readTronTransaction(transaction.raw_data_hex)
  // Comes before the simulation, so an error here ends the request without a sheet.
  checkSigner(action.owner, wallet.addresses?.TRX ?? '')
  // Awaited because the title and kind depend on whether it found approvals. The sheet expects a
  // promise, hence the wrapping below.
  const simulation = await keys.call('tronSimulate', { rawDataHex: transaction.raw_data_hex })
  const isApproval = !!simulation.approvals?.length
  return {
    title: t(isApproval ? '确认授权额度' : 'TRON 交易签名'),
    transaction: { chain: 'TRX', owner: action.owner, simulation: Promise.resolve(simulation) },
    ...tronRows(action, t),
    kind: isApproval ? 'approval' : 'contract',
    run(terms) {
      const command = { userId, wallet: walletRef(wallet), unsignedTx: transaction, terms }
      return keys.call('tronSignTx', command)
    },
  }
}
