import { type SimulationResult, unknownResult } from '../../../workers/chains/simulationResult'
import { loadChainCodecs } from '../../chains/chainCodecs'
import { base64Preview, messageSheet } from './messages'
import { reportSitePayment } from './reportSitePayment'
import {
  type AskedToSign,
  connectPage,
  type FamilyRequests,
  paramsOf,
  type SignRequest,
  textOf,
} from './signRequest'

// On Solana and Sui, sites send messages and transactions as encoded bytes.

export const solanaRequests: FamilyRequests = {
  signing: {
    sol_signMessage: (asked) => signMessage(asked, 'Solana', 'Solana 消息签名', 'solSignMessage'),
    sol_signTransaction: signOnSolana,
  },
  plain: { connect: connectPage },
}

export const suiRequests: FamilyRequests = {
  signing: {
    sui_signPersonalMessage: (asked) => signMessage(asked, 'Sui', 'Sui 消息签名', 'suiSignMessage'),
    sui_signTransaction: (asked) => signOnSui(asked, false),
    sui_signAndExecuteTransactionBlock: (asked) => signOnSui(asked, true),
  },
  plain: { connect: connectPage },
}

function signMessage(
  asked: AskedToSign,
  network: string,
  title: string,
  command: 'solSignMessage' | 'suiSignMessage',
): SignRequest {
  const { t, keys, userId, wallet } = asked
  const message = textOf(paramsOf(asked).message)
  return {
    title: t(title),
    ...messageSheet(asked, { network, preview: base64Preview(message) }),
    run: () => keys.call(command, { userId, walletId: wallet.id, message }),
  }
}

/** Builds the sheet of a transaction. `note` is a Chinese source text. */
const sheetOf = (
  { t }: AskedToSign,
  chain: string,
  foreseen: Promise<SimulationResult>,
  isSent: boolean,
  note: string,
): Pick<SignRequest, 'transaction' | 'rows' | 'details' | 'kind'> => ({
  transaction: { chain, foreseen },
  rows: [],
  details: [
    { k: t('操作'), v: t(isSent ? '签名并广播交易' : '签名交易(不广播)') },
    { k: t('说明'), v: t(note), form: 'sentence' },
  ],
  kind: 'contract',
})

async function signOnSolana(asked: AskedToSign): Promise<SignRequest> {
  const { t, keys, userId, wallet, vxIntent } = asked
  const { isTaken, ...params } = paramsOf(asked)
  const send = !!params.send
  const mayAdd = send || isTaken === true
  const transaction = textOf(params.transaction)
  const { solanaSigners } = await loadChainCodecs()
  const address = wallet.addresses?.SOL ?? ''
  if (!solanaSigners(transaction).includes(address)) {
    throw new Error('请求的地址不是已连接的钱包')
  }
  const foreseen = keys
    .call('solForesee', { transaction, address, mayAdd })
    .catch(() => unknownResult)
  return {
    title: t(send ? 'Solana 交易(签名并广播)' : 'Solana 交易签名'),
    ...sheetOf(asked, 'SOL', foreseen, send, 'Solana 交易内容为序列化指令,请确认来源 dApp 可信'),
    vxIntent,
    async run(terms) {
      const signing = { userId, walletId: wallet.id, fromAddress: address }
      const command = { ...signing, transaction, send, mayAdd, terms }
      const answer = await keys.call('solSignTransaction', command)
      if ('txHash' in answer) {
        void reportSitePayment({ chain: 'SOL', hash: answer.txHash, from: address }, foreseen)
      }
      return answer
    },
  }
}

async function signOnSui(asked: AskedToSign, send: boolean): Promise<SignRequest> {
  const { t, keys, userId, wallet } = asked
  const transaction = textOf(paramsOf(asked).transaction)
  const address = wallet.addresses?.SUI ?? ''
  const shown = await keys.call('suiForesee', { transaction, address })
  const foreseen = Promise.resolve(shown.foreseen ?? unknownResult)
  return {
    title: t(send ? 'Sui 交易(签名并广播)' : 'Sui 交易签名'),
    ...sheetOf(asked, 'SUI', foreseen, send, 'Sui 交易内容为序列化指令,请确认来源 dApp 可信'),
    async run(terms) {
      const signing = { userId, walletId: wallet.id, transaction }
      const command = { ...signing, complete: shown.transaction, send, terms }
      const answer = await keys.call('suiSignTransaction', command)
      if ('digest' in answer) {
        void reportSitePayment({ chain: 'SUI', hash: answer.digest, from: address }, foreseen)
      }
      return answer
    },
  }
}
