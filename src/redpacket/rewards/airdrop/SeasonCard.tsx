/*
 * Draws the compact card of a season that isn't running and decides what a press on it does. An
 * upcoming season opens AirdropDetail. An ended one shows the user's reward, if there is one, and
 * opens the payee when a receiving address is known too. In the remaining cases the card can't be
 * pressed.
 */
import { useNavigation } from '@react-navigation/native'
import { Pressable, StyleSheet, View } from 'react-native'
import type { AirdropSeason } from '../../../api/account'
import { fixed } from '../../../format/figures'
import { fmtT, isChinese, useI18n, useT } from '../../../i18n/i18n'
import { Text } from '../../../ui/Text'
import { S, theme } from '../../../ui/theme'
import { useNow } from '../../../ui/useNow'
import { useClientConfig } from '../../../wallet/config/clientConfig'
import { usePayee } from '../../usePayee'
import { ChainBadge } from './ChainBadge'
import { chainBadge, dateRange, poolText, timeLeft } from './season'

/** A season that is still to come, or over. */
export function SeasonCard({ s }: { s: AirdropSeason }) {
  const t = useT()
  const { navigate } = useNavigation()
  const now = useNow()
  const inChinese = useI18n((state) => isChinese(state.lang))
  const joint = useClientConfig((config) => config.cfg.airdropJoint)
  const chain = chainBadge(s.poolChain, theme.color.primary)
  // Any other phase is drawn as ended, so a running season must not be passed in.
  const isUpcoming = s.phase === 'upcoming'
  // Whenever this is falsy, the date range takes the place of the countdown. For an ended season
  // that is the case from the start.
  const left = isUpcoming ? timeLeft(s.startsAt, now) : null
  // Null or undefined means that there is no reward to show. The checks below compare with null,
  // so a reward of 0 still gets its line.
  const reward = isUpcoming ? null : s.me?.reward
  // Called even without an address, because a hook can't be skipped on some renders. The result is
  // used only when isPaid holds.
  const payee = usePayee(s.me?.address)
  const isPaid = reward != null && !!s.me?.address
  // An ended season with a reward of 5 and an address opens the payee. With the same reward but no
  // address, the amount is still shown, but the card is disabled and has no button role.
  const isLink = isUpcoming || isPaid

  return (
    <Pressable
      style={({ pressed }) => [S.card, styles.card, pressed && { opacity: 0.85 }]}
      disabled={!isLink}
      accessibilityRole={isLink ? 'button' : undefined}
      testID={`season-${s.code}`}
      onPress={() => (isPaid ? payee.open() : navigate('AirdropDetail', { code: s.code }))}
    >
      <View style={[styles.bar, { backgroundColor: chain.color }]} />
      <View style={styles.row}>
        <Text numberOfLines={2} style={styles.title}>
          {(!inChinese && s.titleEn) || s.title}
        </Text>
        <Text style={[styles.phase, isUpcoming && styles.upcoming]}>
          {t(isUpcoming ? '即将开始' : '已结束')}
        </Text>
      </View>
      <View style={[styles.row, { flexWrap: 'wrap' }]}>
        <Text style={styles.pool}>{`${poolText(s, joint)} ${s.poolToken ?? ''}`}</Text>
        <ChainBadge {...chain} />
      </View>
      <Text style={styles.muted}>{left ? fmtT(t('距开始 {d}天 {h}时'), left) : dateRange(s)}</Text>
      {reward != null && (
        <Text style={styles.reward}>
          {fmtT(t('我获得 {n} {token}'), { n: fixed(reward, 2), token: s.poolToken ?? '' })}
        </Text>
      )}
      {isPaid && (
        <Text numberOfLines={1} style={[styles.muted, { textDecorationLine: 'underline' }]}>
          {`${t('收款钱包')} · ${payee.name}`}
        </Text>
      )}
    </Pressable>
  )
}

/**
 * The phase style has the muted colors of an ended season. The upcoming style follows it in the
 * array and so replaces both colors.
 */
const styles = StyleSheet.create({
  card: { gap: 8, paddingStart: 20, overflow: 'hidden' },
  bar: { position: 'absolute', top: 0, bottom: 0, start: 0, width: 4 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  title: { flex: 1, fontFamily: theme.ff.semi, fontSize: 16, color: theme.color.text },
  phase: {
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: theme.radius.pill,
    overflow: 'hidden',
    fontSize: 12,
    color: theme.color.muted,
    backgroundColor: theme.color.surface2,
  },
  upcoming: { color: theme.color.blueInk, backgroundColor: theme.color.primaryTint },
  pool: { fontFamily: theme.ff.bold, fontSize: 18, color: theme.color.text },
  muted: { fontSize: 13, color: theme.color.muted },
  reward: { fontFamily: theme.ff.bodySemi, fontSize: 14, color: '#0B7A53' },
})
