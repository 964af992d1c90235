/*
 * Builds the rows that accompany a simulated TRON transaction. The main rows hold what the list of
 * changes leaves out, such as lent coins, votes, lock time, memo and the highest fee, while the
 * details name the method and contract. Conditions that don't apply leave false in the lists,
 * which is filtered out at the end.
 */
import { methodName } from '../../../workers/chains/readCall'
import type { TronAction } from '../../chains/tronTransaction'
import { fmtT } from '../../i18n/i18n'
import { cc } from '../../wallet/config/clientConfig'
import { amountFigure } from './figures'
import { msgPreview } from './messages'
import type { Row } from './signRequest'

const trx = (sun: bigint) => `${amountFigure(sun, 6)} TRX`

/** Names of the chain's own operations. For others, the changes say enough. */
const OPERATION_NAMES: Readonly<Record<string, string>> = {
  FreezeBalanceV2Contract: '质押',
  UnfreezeBalanceV2Contract: '解除质押',
  WithdrawExpireUnfreezeContract: '取回质押',
  CancelAllUnfreezeV2Contract: '恢复质押',
  WithdrawBalanceContract: '领取质押奖励',
  UnDelegateResourceContract: '收回借出的质押',
}

/** Returns rows with what the changes don't show. */
export function tronRows(action: TronAction, t: (text: string) => string) {
  const { kind, to, sun, contract, data = '', votes = [], lockedDays, memo, highestFee } = action
  const call = `0x${data}`
  // Tries the decoded name, then the configured names, which are keyed by 0x and 8 digits, and
  // finally shows the bare selector. Without data it stays empty, and the details show the kind.
  const method =
    data && (methodName(call) ?? cc().selectorNames[call.slice(0, 10)] ?? data.slice(0, 8))
  // The changes don't include coins that are lent or unlocked.
  const isInChanges = /^(Transfer|Trigger|Freeze)/.test(kind)
  // Undefined for kinds not in the table, which then get no operation row.
  const operation = OPERATION_NAMES[kind]
  const rows: (Row | false)[] = [
    !!operation && { k: t('操作'), v: t(operation) },
    !isInChanges && !!to && { k: t('地址'), v: to, form: 'address' },
    !isInChanges && !!sun && { k: t('金额'), v: trx(sun) },
    !!lockedDays && {
      k: t('有效期'),
      v: lockedDays === 1 ? t('1 天') : fmtT(t('{n} 天'), { n: lockedDays }),
    },
    ...votes.map(({ address, count }) => ({ k: t('投票'), v: `${address} × ${count}` })),
    !!memo && { k: t('附言'), v: msgPreview(memo) },
    { k: t('网络费'), v: `≤ ${trx(highestFee)}` },
  ]
  const details: (Row | false)[] = [
    { k: t('操作'), v: [t('交易签名'), method || kind].join(' · ') },
    !!contract && { k: t('合约地址'), v: contract, form: 'address' },
  ]
  return {
    rows: rows.filter((row) => row !== false),
    details: details.filter((row) => row !== false),
  }
}
