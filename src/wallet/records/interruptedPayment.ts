import { lastPaymentItem } from '../../../workers/keyCommands'
import { privateKeyItems, thresholdItems } from '../../account/keys/deviceItems'
import { cacheKey } from '../../account/sessionCache'
import { rememberTurn } from '../../api/sessionTurn'
import { balanceFigure } from '../../format/amounts'
import { fmtT, translate, useI18n } from '../../i18n/i18n'
import { navigationRef } from '../../navigation/navigationRef'
import { Alert } from '../../platform/alert'
import { dropCache, readCache, writeCache } from '../../platform/cache'
import { followUp, type Sent } from '../send/followUp'

/** Right before a payment is sent: the app may end before anybody has seen what became of it. */
export const paymentBegun = (userId: number, sent: Sent) =>
  writeCache(cacheKey.paymentBegun(userId), sent)

/** From now on the same order means another payment. */
export async function paymentSeen(userId: number, { hash }: Sent): Promise<void> {
  const begun = await readCache<Sent>(cacheKey.paymentBegun(userId))
  if (begun?.hash !== hash) return // the next payment may be under way already
  for (const items of [thresholdItems, privateKeyItems]) {
    await items.remove(lastPaymentItem(userId)).catch(() => {}) // it runs out by itself
  }
  await dropCache(cacheKey.paymentBegun(userId))
}

/** Shows a payment whose outcome the app did not live to see, before its user pays once more. */
export async function recallPayment(userId: number): Promise<void> {
  const isSameSession = rememberTurn()
  const sent = await readCache<Sent>(cacheKey.paymentBegun(userId))
  if (!sent || !isSameSession()) return
  const tx = followUp(sent)
  const t = (text: string) => translate(useI18n.getState().lang, text)
  const seen = () => void paymentSeen(userId, sent)
  const message = t('{amount} 可能已经转出。请先查看这笔交易,再决定是否重新转账。')
  Alert.alert(
    t('转账被中断了'),
    fmtT(message, { amount: `${balanceFigure(sent.amount)} ${sent.symbol}` }),
    [
      { text: t('我知道了'), style: 'cancel', onPress: seen },
      {
        text: t('查看'),
        onPress: () => {
          seen()
          navigationRef.navigate('TxDetail', { tx })
        },
      },
    ],
  )
}
