/*
 * Builds the sheets for messages and transactions that sites want signed on Solana. The site's
 * parameters are checked first, then a sheet is returned whose run calls the key bridge after the
 * confirmation. For a transaction, one promise of the foreseen result serves both the sheet and
 * the later call of tellPaid.
 */
import { unforeseen } from '../../../workers/chains/foreseen'
import { loadChainCodecs } from '../../chains/chainCodecs'
import { base64Preview, messageSheet } from './messages'
import { readyMadeRows } from './readyMade'
import {
  type AskedToSign,
  connectPage,
  type FamilyRequests,
  paramsOf,
  type SignRequest,
  textOf,
} from './signRequest'
import { tellPaid } from './tellPaid'

export const solanaRequests: FamilyRequests = {
  signing: { sol_signMessage: signMessage, sol_signTransaction: signTransaction },
  plain: { connect: connectPage },
}

function signMessage(asked: AskedToSign): SignRequest {
  const { t, keys, userId, wallet } = asked
  const message = textOf(paramsOf(asked).message)
  return {
    title: t('Solana 消息签名'),
    ...messageSheet(asked, {
      network: 'Solana',
      preview: base64Preview(message),
    }),
    async run() {
      const command = { userId, walletId: wallet.id, message }
      const answer = await keys.call('solSignMessage', command)
      // Passes on the signature alone, whatever else the answer holds.
      return { signature: answer.signature }
    },
  }
}

async function signTransaction(asked: AskedToSign): Promise<SignRequest> {
  const { t, keys, userId, wallet, vxIntent } = asked
  const { send, isTaken } = paramsOf(asked)
  const mayAdd = !!send || isTaken === true
  const transaction = textOf(paramsOf(asked).transaction)
  const { solanaSigners } = await loadChainCodecs()
  const address = wallet.addresses?.SOL ?? ''
  // Checked before anything is foreseen, so a transaction that does not list the wallet's address
  // as a signer gets no sheet.
  if (!solanaSigners(transaction).includes(address)) {
    throw new Error('请求的地址不是已连接的钱包')
  }
  // Started without waiting, so the sheet can open meanwhile. A failure becomes unforeseen instead
  // of a rejection.
  const foreseen = keys.call('solForesee', { transaction, address, mayAdd }).catch(() => unforeseen)
  return {
    title: t(send ? 'Solana 交易(签名并广播)' : 'Solana 交易签名'),
    transaction: { chain: 'SOL', foreseen },
    rows: [],
    details: readyMadeRows('Solana 交易内容为序列化指令,请确认来源 dApp 可信', !!send, t),
    kind: 'contract',
    vxIntent,
    async run(terms) {
      const signing = { userId, walletId: wallet.id, fromAddress: address }
      // mayAdd is the value that solForesee got, so the forecast and the signature follow the same
      // setting.
      const command = { ...signing, transaction, send: !!send, mayAdd, terms }
      const answer = await keys.call('solSignTransaction', command)
      if ('txHash' in answer) {
        void tellPaid({ chain: 'SOL', hash: answer.txHash, from: address }, foreseen)
      }
      return answer
    },
  }
}
