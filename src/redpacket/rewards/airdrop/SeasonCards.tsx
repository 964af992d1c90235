/*
 * Draws both kinds of season cards: a large one for a running season and a compact one for the
 * rest. useSeason holds what they share and gathers the language, the client config and the
 * navigation into ready texts, the chain and a press handler. Each card works out its own time
 * line, as one counts to the end and the other to the start. The compact card also looks up the
 * payee, which takes over the press once an ended season has a reward and an address.
 */
import { useNavigation } from '@react-navigation/native'
import { Pressable, StyleSheet, View } from 'react-native'
import type { AirdropSeason } from '../../../api/account'
import { formatFixed } from '../../../format/figures'
import { fmtT, isChinese, useI18n, useT } from '../../../i18n/i18n'
import { Icon } from '../../../ui/Icon'
import { OneLine, Text } from '../../../ui/Text'
import { Touch } from '../../../ui/Touch'
import { color, ff, inRow, S, theme } from '../../../ui/theme'
import { tc } from '../../../ui/tradePalette'
import { useNow } from '../../../ui/useNow'
import { useClientConfig } from '../../../wallet/config/clientConfig'
import { usePayee } from '../../usePayee'
import { chainBadge, dateRange, participantsOf, poolText, timeLeft } from './season'

/** Texts that both cards show. */
function useSeason(s: AirdropSeason) {
  const { navigate } = useNavigation()
  // Anyone who doesn't read Chinese gets titleEn, or the default title if that is missing or
  // empty.
  const inChinese = useI18n((state) => isChinese(state.lang))
  // Goes into both the pool and the participants, so that the two figures on a card rest on the
  // same setting.
  const joint = useClientConfig((config) => config.cfg.airdropJoint)
  return {
    title: (!inChinese && s.titleEn) || s.title,
    pool: poolText(s, joint),
    participants: participantsOf(s, joint),
    chain: chainBadge(s.poolChain, color.primary),
    // Takes no arguments, so it can be used as onPress directly: the press event is dropped and
    // only the season's code is passed on.
    open: () => navigate('AirdropDetail', { code: s.code }),
  }
}

/** The card of a running season. */
export function HeroCard({ s }: { s: AirdropSeason }) {
  // The label for a running season is fixed and s.phase isn't checked. The caller must pick this
  // card for ongoing seasons, as the groups table of the list does.
  const t = useT()
  const { title, pool, participants, chain, open } = useSeason(s)
  // An object while there is time to count, with d and h for the placeholders: d 0 and h 3 read as
  // 0 days and 3 hours. A falsy value switches to the text that settlement is near.
  const left = timeLeft(s.endsAt, useNow())
  return (
    <Touch
      style={({ pressed }) => [S.card, styles.hero, pressed && { opacity: 0.85 }]}
      testID={`season-${s.code}`}
      onPress={open}
    >
      <View style={[styles.circle, styles.upper]} />
      <View style={[styles.circle, styles.lower, { backgroundColor: chain.color }]} />
      <View style={styles.gift}>
        <Icon name="gift" size={88} color={color.primary} />
      </View>

      <View style={styles.row}>
        <Text numberOfLines={2} style={[styles.title, styles.heroTitle]}>
          {title}
        </Text>
        <Text style={[styles.phase, styles.ongoing]}>{t('进行中')}</Text>
      </View>
      <Text style={S.hint}>{t('本期奖池')}</Text>
      <View style={[styles.row, { flexWrap: 'wrap' }]}>
        <Text style={styles.heroPool}>{pool}</Text>
        <Text style={styles.token}>{s.poolToken}</Text>
        <ChainBadge {...chain} />
      </View>
      <Text style={S.hint}>{left ? fmtT(t('距结算 {d}天 {h}时'), left) : t('即将结算')}</Text>
      <View style={[styles.row, { marginTop: 8 }]}>
        <Text style={[S.hint, { flex: 1 }]}>{fmtT(t('{n} 人参与'), { n: participants })}</Text>
        <View style={styles.join}>
          <Text style={styles.joinText}>{t('立即参与')}</Text>
          <Icon name="chevron-right" size={14} color="#fff" />
        </View>
      </View>
    </Touch>
  )
}

/** The card of a future or past season. */
export function SeasonCard({ s }: { s: AirdropSeason }) {
  const t = useT()
  // Read for ended seasons too, although they have no countdown, because hooks must run on each
  // render.
  const now = useNow()
  const { title, pool, chain, open } = useSeason(s)
  // The phase is tested only against 'upcoming'. Whatever else comes in gets the label and the
  // muted colors of an ended season.
  const isUpcoming = s.phase === 'upcoming'
  // Null for a season that is over, which makes the time line show the date range. An upcoming
  // season gets the same line if timeLeft returns nothing.
  const left = isUpcoming ? timeLeft(s.startsAt, now) : null
  // Held back for an upcoming season even if s.me has a value, so neither the reward nor the payee
  // line can appear before the start.
  const reward = isUpcoming ? null : s.me?.reward
  // The address may be undefined here. The payee's name and open are used only under isPaid, which
  // requires an address.
  const payee = usePayee(s.me?.address)
  // Comparing with null lets a reward of 0 count, while an empty address counts as none.
  const isPaid = reward != null && !!s.me?.address
  // Upcoming cards open the season, and ended cards with a reward and an address open the payee.
  // An ended card with a reward of 5 but no address shows the amount and stays disabled.
  const isLink = isUpcoming || isPaid

  return (
    <Pressable
      style={({ pressed }) => [S.card, styles.card, pressed && { opacity: 0.85 }]}
      disabled={!isLink}
      role={isLink ? 'button' : undefined}
      testID={`season-${s.code}`}
      onPress={isPaid ? payee.open : open}
    >
      <View style={[styles.bar, { backgroundColor: chain.color }]} />
      <View style={styles.row}>
        <Text numberOfLines={2} style={styles.title}>
          {title}
        </Text>
        <Text style={[styles.phase, isUpcoming && styles.upcoming]}>
          {t(isUpcoming ? '即将开始' : '已结束')}
        </Text>
      </View>
      <View style={[styles.row, { flexWrap: 'wrap' }]}>
        <Text style={styles.pool}>{`${pool} ${s.poolToken ?? ''}`}</Text>
        <ChainBadge {...chain} />
      </View>
      <Text style={S.hint}>{left ? fmtT(t('距开始 {d}天 {h}时'), left) : dateRange(s)}</Text>
      {reward != null && (
        <Text style={styles.reward}>
          {fmtT(t('我获得 {n} {token}'), { n: formatFixed(reward, 2), token: s.poolToken ?? '' })}
        </Text>
      )}
      {isPaid && (
        <OneLine style={[S.hint, { textDecorationLine: 'underline' }]}>
          {`${t('收款钱包')} · ${payee.name}`}
        </OneLine>
      )}
    </Pressable>
  )
}

/**
 * The color prop hides the imported palette of the same name within this function, so the border
 * and the dot get the chain's color. Palette colors can't be read here under that name.
 */
const ChainBadge = ({ color, name }: { color: string; name: string }) => (
  <View style={[styles.badge, { borderColor: color }]}>
    <View style={[styles.dot, { backgroundColor: color }]} />
    <Text style={{ fontSize: 12 }}>{name}</Text>
  </View>
)

/**
 * Variants stand later in the style arrays and win over the base: heroTitle raises the title from
 * 16 to 18, while ongoing and upcoming replace only the colors of phase. The bar is 4 wide and
 * lies inside the card's start padding of 20, which leaves 16 between bar and text. Using start
 * and end instead of left and right lets the decoration mirror in right-to-left layouts.
 */
const styles = StyleSheet.create({
  hero: { padding: 20, gap: 8, overflow: 'hidden', marginBottom: 20 },
  circle: { position: 'absolute', borderRadius: 999 },
  upper: { width: 180, height: 180, top: -70, end: -50, backgroundColor: color.primaryTint },
  lower: { width: 140, height: 140, bottom: -60, start: -40, opacity: 0.06 },
  gift: { position: 'absolute', bottom: 8, end: 8, opacity: 0.06 },
  card: { gap: 8, paddingStart: 20, overflow: 'hidden' },
  bar: { position: 'absolute', top: 0, bottom: 0, start: 0, width: 4 },
  row: { ...inRow, gap: 8 },
  title: { flex: 1, fontFamily: ff.semi, fontSize: 16 },
  heroTitle: { fontFamily: ff.bold, fontSize: 18 },
  phase: {
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: theme.radius.pill,
    overflow: 'hidden',
    fontSize: 12,
    color: color.muted,
    backgroundColor: color.surface2,
  },
  ongoing: { color: tc.buyOnTint, backgroundColor: tc.buyTint },
  upcoming: { color: color.blueInk, backgroundColor: color.primaryTint },
  pool: { fontFamily: ff.bold, fontSize: 18 },
  heroPool: { fontFamily: ff.display, fontSize: 34 },
  token: { fontFamily: ff.semi, fontSize: 16 },
  reward: { fontFamily: ff.bodySemi, fontSize: 14, color: '#0B7A53' },
  badge: {
    ...inRow,
    gap: 5,
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderWidth: 1,
    borderRadius: theme.radius.pill,
  },
  dot: { width: 7, height: 7, borderRadius: 4 },
  join: {
    ...inRow,
    gap: 2,
    paddingVertical: 9,
    paddingStart: 16,
    paddingEnd: 12,
    borderRadius: theme.radius.pill,
    backgroundColor: color.primaryH,
  },
  joinText: { fontFamily: ff.bodySemi, fontSize: 14, color: '#fff' },
})
