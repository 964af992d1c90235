/*
 * Draws one leaderboard row as a card: badge and symbol on top, then the user, the sentence from
 * tellTrade and the gain. The caller decides where taps lead and may set the width. It also passes
 * the language, which tellTrade needs besides the trade. Colours come from the current theme, so
 * the style sheet is made from a palette and isn't a constant.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import type { LeaderboardRow } from '../../../api/social'
import { usd } from '../../../format/figures'
import { type LangCode, useT } from '../../../i18n/i18n'
import { Icon } from '../../../ui/Icon'
import { PersonAvatar } from '../../../ui/PersonAvatar'
import { Text } from '../../../ui/Text'
import { type Palette, useTheme, useThemedStyles } from '../../../ui/theme'
import { Narration } from '../../kit/NarratedTrade'
import { nameOf } from '../../kit/nameOf'
import { tellTrade } from '../../kit/tellTrade'
import { cleanSym } from '../../kit/tokenTexts'
import { VerifiedMark } from '../../kit/VerifiedMark'

type Props = {
  row: LeaderboardRow
  lang: LangCode
  onPress: () => void
  /**
   * Without it the symbol is still shown, but it is disabled and has no link role.
   */
  onToken?: () => void
  /**
   * If left out, the parent's layout decides the width.
   */
  width?: number
}

/** A user's best trade as a card. */
export function BestTradeHero({ row, lang, onPress, onToken, width }: Props) {
  const t = useT()
  const { color } = useTheme()
  // makeStyles is declared outside the component, so the hook gets the same function on each
  // render.
  const styles = useThemedStyles(makeStyles)
  // A row without a symbol loses the chip and the sentence; the badge, the user and the figure
  // stay.
  const { symbol, metric } = row
  // tellTrade reads a trade, not a leaderboard row: the metric becomes its realized profit, and
  // the user's id stands in for a missing or empty tradeEventId.
  const trade = { ...row, id: row.tradeEventId || row.userId, realizedPnlUsd: metric }

  return (
    <Pressable onPress={onPress} style={[styles.card, { width }]}>
      <View style={styles.head}>
        <View style={styles.badge}>
          <Icon name="trophy" size={12} color={color.greenInk} />
          <Text style={styles.badgeText}>{t('最佳交易')}</Text>
        </View>
        {!!symbol && (
          <Pressable role={onToken && 'link'} disabled={!onToken} hitSlop={8} onPress={onToken}>
            <Text numberOfLines={1} style={styles.symbol}>
              {cleanSym(symbol)}
            </Text>
          </Pressable>
        )}
      </View>
      <View style={styles.who}>
        <PersonAvatar person={row} size={30} />
        <Text numberOfLines={1} style={styles.name}>
          {nameOf(row)}
        </Text>
        {row.verified && <VerifiedMark />}
      </View>
      {!!symbol && <Narration segments={tellTrade(trade, lang)} />}
      <Text style={styles.figure}>+{usd(metric)}</Text>
    </Pressable>
  )
}

/**
 * A long symbol is cut at a width of 90, so it can't crowd out the badge. A long name shrinks and
 * leaves room for the verified mark. If the card is stretched beyond its content, the automatic
 * top margin keeps the figure at the bottom.
 */
const makeStyles = (color: Palette) =>
  StyleSheet.create({
    card: {
      gap: 10,
      padding: 14,
      borderRadius: 14,
      borderWidth: 1,
      borderColor: color.border,
      backgroundColor: color.surface,
    },
    head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 8 },
    badge: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 4,
      paddingHorizontal: 8,
      paddingVertical: 3,
      borderRadius: 999,
      backgroundColor: `${color.green}26`,
    },
    badgeText: { fontSize: 11, fontWeight: '700', color: color.greenInk },
    symbol: {
      maxWidth: 90,
      paddingHorizontal: 8,
      paddingVertical: 2,
      borderRadius: 8,
      overflow: 'hidden',
      backgroundColor: color.surface2,
      fontSize: 12,
      fontWeight: '700',
      color: color.text,
    },
    who: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    name: { flexShrink: 1, fontSize: 13, fontWeight: '700', color: color.text },
    figure: { marginTop: 'auto', fontSize: 22, fontWeight: '700', color: color.greenInk },
  })
