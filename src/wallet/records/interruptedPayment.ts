import { cacheKey, dropCache, readCache, writeCache } from '../../account/sessionCache'
import { balanceFigure } from '../../format/amounts'
import { fmtT, translate, useI18n } from '../../i18n/i18n'
import { navigationRef } from '../../navigation/navigationRef'
import { Alert } from '../../platform/alert'
import { followUp, type Sent } from '../send/followUp'

/** Right before a payment is sent: the app may end before anybody has seen what became of it. */
export const paymentBegun = (userId: number, sent: Sent) =>
  writeCache(cacheKey.paymentBegun(userId), sent)

export const paymentSeen = (userId: number) => dropCache(cacheKey.paymentBegun(userId))

/** Shows a payment whose outcome the app did not live to see, before its user pays once more. */
export async function recallPayment(userId: number): Promise<void> {
  const sent = await readCache<Sent>(cacheKey.paymentBegun(userId))
  if (!sent) return
  const tx = followUp(sent)
  const t = (text: string) => translate(useI18n.getState().lang, text)
  const seen = () => void paymentSeen(userId)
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
