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
  return {
    title: t(send ? 'Sui 交易(签名并广播)' : 'Sui 交易签名'),
    transaction: { chain: 'SUI', foreseen: Promise.resolve(shown.foreseen ?? unforeseen) },
    rows: [],
    details: readyMadeRows('Sui 交易内容为序列化指令,请确认来源 dApp 可信', send, t),
    kind: 'contract',
    run(terms) {
      const signing = { userId, walletId: wallet.id, transaction }
      const command = { ...signing, complete: shown.transaction, send, terms }
      return keys.call('suiSignTransaction', command)
    },
  }
}
