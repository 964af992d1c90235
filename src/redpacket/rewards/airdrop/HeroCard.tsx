/*
 * Draws the large card of a running season with its prize pool, its number of participants and the
 * time until settlement. The helpers from season turn the raw record, a setting of the client
 * config and the current time into what is shown. Pressing the card opens AirdropDetail with the
 * season's code. The label for the running phase is fixed, so the card suits only seasons in that
 * phase.
 */
import { useNavigation } from '@react-navigation/native'
import { Pressable, StyleSheet, View } from 'react-native'
import type { AirdropSeason } from '../../../api/account'
import { fmtT, isChinese, useI18n, useT } from '../../../i18n/i18n'
import { Icon } from '../../../ui/Icon'
import { Text } from '../../../ui/Text'
import { S, theme } from '../../../ui/theme'
import { TRADE } from '../../../ui/tradePalette'
import { useNow } from '../../../ui/useNow'
import { useClientConfig } from '../../../wallet/config/clientConfig'
import { ChainBadge } from './ChainBadge'
import { chainBadge, participantsOf, poolText, timeLeft } from './season'

/** A season that is running. */
export function HeroCard({ s }: { s: AirdropSeason }) {
  const t = useT()
  const { navigate } = useNavigation()
  const now = useNow()
  // A missing or empty titleEn falls back to the default title, so readers of other languages
  // still get a heading.
  const inChinese = useI18n((state) => isChinese(state.lang))
  // The pool and the number of participants are given the same setting, so both figures follow one
  // configuration.
  const joint = useClientConfig((config) => config.cfg.airdropJoint)
  // Spread into ChainBadge below, so it must carry a color and a name. The color also tints the
  // lower circle.
  const chain = chainBadge(s.poolChain, theme.color.primary)
  // Fills {d} and {h} of the countdown: d 2 and h 5 read as 2 days and 5 hours. When it is falsy,
  // the card says that settlement is about to happen.
  const left = timeLeft(s.endsAt, now)

  return (
    <Pressable
      style={({ pressed }) => [S.card, styles.card, pressed && { opacity: 0.85 }]}
      accessibilityRole="button"
      testID={`season-${s.code}`}
      onPress={() => navigate('AirdropDetail', { code: s.code })}
    >
      <View style={[styles.circle, styles.upper]} />
      <View style={[styles.circle, styles.lower, { backgroundColor: chain.color }]} />
      <View style={styles.gift}>
        <Icon name="gift" size={88} color={theme.color.primary} />
      </View>

      <View style={styles.row}>
        <Text numberOfLines={2} style={styles.title}>
          {(!inChinese && s.titleEn) || s.title}
        </Text>
        <Text style={styles.phase}>{t('进行中')}</Text>
      </View>
      <Text style={styles.muted}>{t('本期奖池')}</Text>
      <View style={[styles.row, { flexWrap: 'wrap', justifyContent: 'flex-start' }]}>
        <Text style={styles.pool}>{poolText(s, joint)}</Text>
        <Text style={styles.token}>{s.poolToken}</Text>
        <ChainBadge {...chain} />
      </View>
      <Text style={styles.muted}>{left ? fmtT(t('距结算 {d}天 {h}时'), left) : t('即将结算')}</Text>
      <View style={[styles.row, { marginTop: 8 }]}>
        <Text style={[styles.muted, { flexShrink: 1 }]}>
          {fmtT(t('{n} 人参与'), { n: participantsOf(s, joint) })}
        </Text>
        <View style={styles.join}>
          <Text style={styles.joinText}>{t('立即参与')}</Text>
          <Icon name="chevron-right" size={14} color="#fff" />
        </View>
      </View>
    </Pressable>
  )
}

/**
 * The circles and the gift are placed absolutely and come first in the card, so the texts are
 * drawn over them. The card's hidden overflow cuts off what sticks out: the upper circle starts 70
 * above the card and 50 past its end, which leaves at most 130 by 110 of its 180 by 180.
 */
const styles = StyleSheet.create({
  card: { padding: 20, gap: 8, overflow: 'hidden', marginBottom: 20 },
  circle: { position: 'absolute', borderRadius: 999 },
  upper: {
    width: 180,
    height: 180,
    top: -70,
    end: -50,
    backgroundColor: theme.color.primaryTint,
  },
  lower: { width: 140, height: 140, bottom: -60, start: -40, opacity: 0.06 },
  gift: { position: 'absolute', bottom: 8, end: 8, opacity: 0.06 },
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 8 },
  title: { flex: 1, fontFamily: theme.ff.bold, fontSize: 18, color: theme.color.text },
  phase: {
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: theme.radius.pill,
    overflow: 'hidden',
    fontSize: 12,
    color: TRADE.light.buyOnTint,
    backgroundColor: TRADE.light.buyTint,
  },
  muted: { fontSize: 13, color: theme.color.muted },
  pool: { fontFamily: theme.ff.display, fontSize: 34, color: theme.color.text },
  token: { fontFamily: theme.ff.semi, fontSize: 16, color: theme.color.text },
  join: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 2,
    paddingVertical: 9,
    paddingStart: 16,
    paddingEnd: 12,
    borderRadius: theme.radius.pill,
    backgroundColor: theme.color.primaryH,
  },
  joinText: { fontFamily: theme.ff.bodySemi, fontSize: 14, color: '#fff' },
})
