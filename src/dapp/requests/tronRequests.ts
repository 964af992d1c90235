import { walletRef } from '../../wallet/send/walletRef'
import { msgPreview } from './messages'
import {
  type AskedToSign,
  connectPage,
  type FamilyRequests,
  paramsOf,
  type SignRequest,
  textOf,
} from './signRequest'

type Contract = { type?: string; parameter?: { value?: Record<string, unknown> } }

export const tronRequests: FamilyRequests = {
  signing: { signMessage, sign },
  plain: {
    connect: connectPage,
    /** The owner confirmed when the transaction was signed. */
    async broadcast(asked) {
      const { signedTx } = paramsOf(asked)
      const { txid } = await asked.keys.call('tronBroadcast', { signedTx: Object(signedTx) })
      return { txid }
    },
  },
}

function signMessage(asked: AskedToSign): SignRequest {
  const { t, keys, userId, wallet } = asked
  const message = textOf(paramsOf(asked).message)
  return {
    title: t('TRON 消息签名'),
    rows: [
      { k: t('网络'), v: 'TRON' },
      { k: t('签名消息'), v: msgPreview(message) },
    ],
    kind: 'sign',
    failure: '用户拒绝',
    async run() {
      const command = { chain: 'TRX', message, userId, wallet: walletRef(wallet) }
      const { signature } = await keys.call('personalSign', command)
      return { signature }
    },
  }
}

/** The key worker refuses a transaction whose readable half says something else than is signed. */
function sign(asked: AskedToSign): SignRequest {
  const { t, keys, userId, wallet } = asked
  const { transaction } = paramsOf(asked)
  const { raw_data } = Object(transaction) as { raw_data?: { contract?: Contract[] } }
  const [contract] = raw_data?.contract ?? []
  const { to_address, amount, call_value, contract_address } = contract?.parameter?.value ?? {}
  const details: [string, unknown][] = [
    ['收款 (hex)', to_address],
    ['金额 (sun)', amount ?? (call_value || undefined)], // coins may go along with a contract call
    ['合约 (hex)', contract_address],
  ]
  return {
    title: t('TRON 交易签名'),
    rows: [
      { k: t('网络'), v: 'TRON' },
      { k: t('操作'), v: [t('交易签名'), contract?.type].filter(Boolean).join(' · ') },
      ...details
        .filter(([, value]) => value !== undefined && value !== null)
        .map(([label, value]) => ({ k: t(label), v: String(value) })),
    ],
    kind: 'contract',
    failure: '用户拒绝',
    async run() {
      const command = {
        userId,
        wallet: walletRef(wallet),
        unsignedTx: Object(transaction),
      }
      const { signedTx } = await keys.call('tronSignTx', command)
      return { signedTx }
    },
  }
}
