/*
 * Turns signing requests of sites on Solana and Sui into sheets whose run asks the key bridge for
 * the signature. Messages share one path, while transactions are simulated as well, and the sheet
 * gets the simulation as a promise. The terms that run receives stand for what the user confirmed,
 * and they travel with the signing command. Answers that carry a transaction hash or digest are
 * also reported as payments.
 */
import { type SimulationResult, unknownResult } from '../../../workers/chains/simulationResult'
import { loadChainCodecs } from '../../chains/chainCodecs'
import { base64Preview, messageSheet } from './messages'
import { reportSitePayment } from './reportSitePayment'
import {
  connectPage,
  type FamilyRequests,
  paramsOf,
  type SigningSiteRequest,
  type SignRequest,
  textOf,
} from './signRequest'

// On Solana and Sui, sites send messages and transactions as encoded bytes.

export const solanaRequests: FamilyRequests = {
  signing: {
    sol_signMessage: (request) =>
      signMessage(request, 'Solana', 'Solana 消息签名', 'solSignMessage'),
    sol_signTransaction: signOnSolana,
  },
  plain: { connect: connectPage },
}

export const suiRequests: FamilyRequests = {
  signing: {
    sui_signPersonalMessage: (request) =>
      signMessage(request, 'Sui', 'Sui 消息签名', 'suiSignMessage'),
    // On Sui the method decides whether the transaction is sent, not a parameter as on Solana.
    sui_signTransaction: (request) => signOnSui(request, false),
    sui_signAndExecuteTransactionBlock: (request) => signOnSui(request, true),
  },
  plain: { connect: connectPage },
}

function signMessage(
  request: SigningSiteRequest,
  network: string,
  title: string,
  command: 'solSignMessage' | 'suiSignMessage',
): SignRequest {
  const { t, keys, userId, wallet } = request
  // Throws before a sheet opens if the message is not a string or is too long.
  const message = textOf(paramsOf(request).message)
  return {
    title: t(title),
    ...messageSheet(request, { network, preview: base64Preview(message) }),
    run: () => keys.call(command, { userId, walletId: wallet.id, message }),
  }
}

/** Builds the sheet of a transaction. `note` is a Chinese source text. */
const sheetOf = (
  { t }: SigningSiteRequest,
  chain: string,
  simulation: Promise<SimulationResult>,
  isSent: boolean,
  note: string,
): Pick<SignRequest, 'transaction' | 'rows' | 'details' | 'kind'> => ({
  transaction: { chain, simulation },
  rows: [],
  details: [
    { k: t('操作'), v: t(isSent ? '签名并广播交易' : '签名交易(不广播)') },
    { k: t('说明'), v: t(note), form: 'sentence' },
  ],
  kind: 'contract',
})

async function signOnSolana(request: SigningSiteRequest): Promise<SignRequest> {
  const { t, keys, userId, wallet, vxIntent } = request
  const { isTaken, ...params } = paramsOf(request)
  const send = !!params.send
  // True whenever the transaction is sent. Otherwise only the boolean true counts, so an isTaken
  // of 'yes' gives false. The simulation and the signing command get the same value.
  const mayAdd = send || isTaken === true
  const transaction = textOf(params.transaction)
  const { solanaSigners } = await loadChainCodecs()
  const address = wallet.addresses?.SOL ?? ''
  if (!solanaSigners(transaction).includes(address)) {
    throw new Error('请求的地址不是已连接的钱包')
  }
  // Not awaited here, so the sheet can open while the simulation runs. A failure becomes
  // unknownResult, because the terms are later taken from this promise and a rejection would stop
  // the signing.
  const simulation = keys
    .call('solSimulate', { transaction, address, mayAdd })
    .catch(() => unknownResult)
  return {
    title: t(send ? 'Solana 交易(签名并广播)' : 'Solana 交易签名'),
    ...sheetOf(
      request,
      'SOL',
      simulation,
      send,
      'Solana 交易内容为序列化指令,请确认来源 dApp 可信',
    ),
    vxIntent,
    async run(terms) {
      const signing = { userId, walletId: wallet.id, fromAddress: address }
      const command = { ...signing, transaction, send, mayAdd, terms }
      const answer = await keys.call('solSignTransaction', command)
      if ('txHash' in answer) {
        // Not awaited, so the site gets its answer without waiting for the report.
        void reportSitePayment({ chain: 'SOL', hash: answer.txHash, from: address }, simulation)
      }
      return answer
    },
  }
}

async function signOnSui(request: SigningSiteRequest, send: boolean): Promise<SignRequest> {
  const { t, keys, userId, wallet } = request
  const transaction = textOf(paramsOf(request).transaction)
  const address = wallet.addresses?.SUI ?? ''
  // Awaited, unlike on Solana, because run needs the transaction that the preview returns. If the
  // call fails, the request rejects and no sheet opens.
  const preview = await keys.call('suiSimulate', { transaction, address })
  const simulation = Promise.resolve(preview.simulation ?? unknownResult)
  return {
    title: t(send ? 'Sui 交易(签名并广播)' : 'Sui 交易签名'),
    ...sheetOf(request, 'SUI', simulation, send, 'Sui 交易内容为序列化指令,请确认来源 dApp 可信'),
    async run(terms) {
      const signing = { userId, walletId: wallet.id, transaction }
      const command = { ...signing, complete: preview.transaction, send, terms }
      const answer = await keys.call('suiSignTransaction', command)
      if ('digest' in answer) {
        void reportSitePayment({ chain: 'SUI', hash: answer.digest, from: address }, simulation)
      }
      return answer
    },
  }
}
