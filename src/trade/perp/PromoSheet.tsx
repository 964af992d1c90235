/*
 * Presents one deposit promotion: the bonus, its conditions as bullet lines, and a button whose
 * text depends on the login. `promoTitle` supplies the first line in a form suited to the current
 * language, and conditions without a value are left out.
 */
import { View } from 'react-native'
import { formatNumber } from '../../format/figures'
import { fmtT, isChinese, type LangCode, translate, useI18n, useT } from '../../i18n/i18n'
import { LinkButton } from '../../ui/LinkButton'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { tc } from '../../ui/tradePalette'
import { GradientButton } from '../../ui/walletKit'
import type { PerpPromo } from '../exchange/records'

type Props = {
  visible: boolean
  promo: PerpPromo
  isLoggedIn: boolean
  onClose: () => void
  onGo: () => void
}

/** Shows the current promotion for a first deposit. */
export function PromoSheet({ visible, promo, isLoggedIn, onClose, onGo }: Props) {
  const t = useT()
  const lang = useI18n((state) => state.lang)
  const { amount, wageringX, ttlDays } = promo
  // Rounding comes before the choice of wording: 1.3 days reads as 1 day, while 0.4 becomes 0 and
  // drops the line.
  const days = Math.round(ttlDays || 0)
  // An empty text stands for a condition that doesn't apply and is filtered out on rendering. The
  // lines also serve as React keys, so they must differ from each other.
  const lines = [
    promoTitle(promo, lang),
    t('体验金可直接当保证金开仓,不可直接提现'),
    wageringX ? `${t('流水要求')} ${wageringX}x` : '',
    days === 1 ? t('有效期 1 天') : days > 1 ? fmtT(t('有效期 {n} 天'), { n: days }) : '',
  ]

  return (
    <Sheet
      visible={visible}
      onClose={onClose}
      title={t('入金即送体验金')}
      contextLabel={t('限时活动')}
    >
      <Text style={{ fontSize: 34, fontWeight: '800', color: tc.buy, marginBottom: 10 }}>
        {amount > 0 ? `+${formatNumber(amount, 0)} USDC` : t('体验金')}
      </Text>
      <View style={{ gap: 6 }}>
        {lines.filter(Boolean).map((line) => (
          <Text key={line} style={{ color: tc.sub, lineHeight: 20 }}>{`· ${line}`}</Text>
        ))}
      </View>
      <GradientButton
        label={t(isLoggedIn ? '去入金' : '登录并入金')}
        onPress={onGo}
        style={{ marginTop: 20 }}
      />
      <LinkButton quiet label={t('稍后再说')} onPress={onClose} />
    </Sheet>
  )
}

/** The exchange's title is Chinese. For other languages, the title is built from the amounts. */
function promoTitle({ title, amount, matchCap, key }: PerpPromo, lang: LangCode): string {
  // A title without Chinese characters is used in any language. An empty one is replaced only for
  // other languages; in Chinese it is returned as is, and the sheet drops the line.
  if (isChinese(lang) || (title && !/\p{Script=Han}/u.test(title))) return title
  const bonus = amount || matchCap || 0
  // Reads the first number after "deposit" in the key: deposit_50_get_20 gives 50. No match gives
  // 0, which selects the text without a minimum.
  const min = Number(/deposit\D*(\d+(?:\.\d+)?)/i.exec(key)?.[1] ?? 0)
  if (!bonus) return translate(lang, '入金即可领取合约体验金')
  const text = min > 0 ? '入金 {min} USDC 送 {bonus} USDC 体验金' : '入金送 {bonus} USDC 体验金'
  return fmtT(translate(lang, text), { min: formatNumber(min, 2), bonus: formatNumber(bonus, 2) })
}
