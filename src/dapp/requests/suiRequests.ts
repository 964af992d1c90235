/*
 * Turns Sui signing requests from a site into confirmation sheets, each with a run method that has
 * the keys sign once the sheet is accepted. A message goes straight to its sheet. A transaction
 * first goes through suiForesee, whose answer supplies both the outcome shown on the sheet and the
 * transaction passed on as complete. The two transaction methods share this path and differ in the
 * send flag.
 */
import { unforeseen } from '../../../workers/chains/foreseen'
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

export const suiRequests: FamilyRequests = {
  signing: {
    sui_signPersonalMessage: signMessage,
    sui_signTransaction: (asked) => signTransaction(asked, false),
    sui_signAndExecuteTransactionBlock: (asked) => signTransaction(asked, true),
  },
  plain: { connect: connectPage },
}

function signMessage(asked: AskedToSign): SignRequest {
  const { t, keys, userId, wallet } = asked
  const message = textOf(paramsOf(asked).message)
  return {
    title: t('Sui 消息签名'),
    ...messageSheet(asked, {
      network: 'Sui',
      preview: base64Preview(message),
    }),
    run: () => keys.call('suiSignMessage', { userId, walletId: wallet.id, message }),
  }
}

async function signTransaction(asked: AskedToSign, send: boolean): Promise<SignRequest> {
  const { t, keys, userId, wallet } = asked
  const transaction = textOf(paramsOf(asked).transaction)
  const address = wallet.addresses?.SUI ?? ''
  const shown = await keys.call('suiForesee', { transaction, address })
  // The sheet takes a promise, so the answer that is already here gets wrapped, with unforeseen in
  // place of a missing prediction.
  const foreseen = Promise.resolve(shown.foreseen ?? unforeseen)
  return {
    title: t(send ? 'Sui 交易(签名并广播)' : 'Sui 交易签名'),
    transaction: { chain: 'SUI', foreseen },
    rows: [],
    details: readyMadeRows('Sui 交易内容为序列化指令,请确认来源 dApp 可信', send, t),
    kind: 'contract',
    async run(terms) {
      const signing = { userId, walletId: wallet.id, transaction }
      const command = { ...signing, complete: shown.transaction, send, terms }
      const answer = await keys.call('suiSignTransaction', command)
      // Only an answer with a digest is reported as paid. The report isn't awaited, so it doesn't
      // delay the answer to the site.
      if ('digest' in answer) {
        void tellPaid({ chain: 'SUI', hash: answer.digest, from: address }, foreseen)
      }
      return answer
    },
  }
}
