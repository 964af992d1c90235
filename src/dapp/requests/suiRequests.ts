import { messageRows } from './messages'
import { readyMade } from './readyMade'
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
    rows: messageRows('Sui', message, t),
    kind: 'sign',
    failure: '用户拒绝',
    run: () => keys.call('suiSignMessage', { userId, walletId: wallet.id, message }),
  }
}

function signTransaction(asked: AskedToSign, send: boolean): SignRequest {
  const { t, keys, userId, wallet } = asked
  const transaction = textOf(paramsOf(asked).transaction)
  return {
    title: t(send ? 'Sui 交易(签名并广播)' : 'Sui 交易签名'),
    ...readyMade('Sui', send, 'Sui 交易内容为序列化指令,请确认来源 dApp 可信', t),
    run() {
      const command = { userId, walletId: wallet.id, transaction, send }
      return keys.call('suiSignTransaction', command)
    },
  }
}
