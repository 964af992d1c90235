import { cacheKey } from '../../account/sessionCache'
import { sessionGuard } from '../../api/sessionGuard'
import { formatBalance } from '../../format/amounts'
import { fmtT, translated as t } from '../../i18n/i18n'
import { navigationRef } from '../../navigation/navigationRef'
import { Alert } from '../../platform/alert'
import { dropCache, readCache } from '../../platform/cache'
import { followUp, type Sent } from '../send/followUp'
import { localPayments, RESEND_WINDOW_MS } from './localPayments'

/**
 * Shows the payments that were interrupted by the end of the app, so that the user doesn't pay
 * twice.
 */
export async function showInterruptedPayment(userId: number): Promise<void> {
  const isSameSession = sessionGuard()
  const payments = await localPayments(userId)
  // Earlier versions stored the last payment here. The update may have interrupted it.
  const item = cacheKey.paymentBegun(userId)
  const earlier = await readCache<Sent>(item)
  if (!isSameSession()) return
  if (earlier) show(earlier, () => dropCache(item))
  for (const { about, chain, from, hash, at, state, told, seen, sendOn } of payments) {
    if (state === 'signed' && Date.now() - at < RESEND_WINDOW_MS) {
      void sendOn().catch(() => {}) // the next start tries again
    }
    if (about && !told && state !== 'refused') show({ ...about, chain, from, hash }, () => seen())
  }
}

function show(sent: Sent, seen: () => Promise<unknown>) {
  const tx = followUp(sent)
  const onSeen = () => void seen().catch(() => {}) // it is shown again at the next start
  const message = t('{amount} 可能已经转出。请先查看这笔交易,再决定是否重新转账。')
  Alert.alert(
    t('转账被中断了'),
    fmtT(message, { amount: `${formatBalance(sent.amount)} ${sent.symbol}` }),
    [
      { text: t('我知道了'), style: 'cancel', onPress: onSeen },
      {
        text: t('查看'),
        onPress: () => {
          onSeen()
          navigationRef.navigate('TxDetail', { tx })
        },
      },
    ],
  )
}
