/*
 * Shows one alert as a list row with an icon, two texts and a delete button. useAlertTexts chooses
 * the texts by the alert's kind, while icon and colour only separate price alerts from the rest.
 * Opening and deleting are left to the caller.
 */
import { StyleSheet, View } from 'react-native'
import type { SocialAlert } from '../../../api/social'
import { decimalText, formatBalance } from '../../../format/amounts'
import { timeAgo } from '../../../format/times'
import { fmtT, useT } from '../../../i18n/i18n'
import { Icon } from '../../../ui/Icon'
import { ItemRow, ruled } from '../../../ui/ItemRow'
import { PillButton } from '../../../ui/PillButton'
import { color, disc } from '../../../ui/theme'
import { useNow } from '../../../ui/useNow'

/**
 * Without onOpen the row gets no button role, as there is nothing to open.
 */
type Props = { alert: SocialAlert; onOpen?: () => void; onDelete: () => void }

export function AlertRow({ alert, onOpen, onDelete }: Props) {
  const t = useT()
  const isPrice = alert.kind === 'price'
  // The disc behind the icon appends 22 to this colour as hex alpha, about 13% opacity, so the
  // colour has to be written with six hex digits.
  const ink = isPrice ? color.primary : color.green
  const { title, about } = useAlertTexts(alert)
  return (
    <ItemRow
      role={onOpen && 'button'}
      face={
        <View style={[styles.disc, { backgroundColor: `${ink}22` }]}>
          <Icon name={isPrice ? 'market' : 'bell'} size={18} color={ink} />
        </View>
      }
      title={title}
      about={about}
      onPress={onOpen}
      style={ruled}
    >
      <PillButton destructive label={t('删除')} onPress={onDelete} />
    </ItemRow>
  )
}

function useAlertTexts(alert: SocialAlert) {
  const { kind, symbol, targetKey, op, threshold, label, firedAt } = alert
  const t = useT()
  // Called before the switch although only price alerts use it, because hooks must run in the same
  // order for every kind.
  const now = useNow()
  switch (kind) {
    case 'price': {
      // Any direction other than 'lte' reads as a rise, also a missing one.
      const sentence = op === 'lte' ? '{symbol} 跌破 {price}' : '{symbol} 突破 {price}'
      const exact = decimalText(threshold)
      const price = exact ? `$${formatBalance(exact, 18)}` : '--'
      // An empty symbol falls back to the target key too, so the title still names something. A
      // threshold without a decimal text shows as '--'.
      return {
        title: fmtT(t(sentence), { symbol: symbol || targetKey, price }),
        about: firedAt
          ? fmtT(t('已提醒 · {time}'), { time: timeAgo(firedAt, now) })
          : t('价格提醒'),
      }
    }
    case 'follow_trade':
      return { title: `${label || t('交易者')} · ${t('成交提醒')}`, about: t('关注成交') }
    default:
      return { title: `${label || t('雷达信号')} · ${t('信号提醒')}`, about: t('雷达信号') }
  }
}

const styles = StyleSheet.create({
  disc: disc(38),
})
