/*
 * Draws a user's trading result as a card to share: a brand line, the person, a sentence about the
 * trade if there is one, the result and a footer with the web host. resultCard builds such a card
 * from a profile and its profit summary, ShareCardPicture lays it out, and Result turns the card's
 * single amount into a coloured figure or a badge for hidden amounts. The card's type field
 * decides which amount and caption are used and whether a sentence or a count of positions can
 * appear.
 */
import { StyleSheet, View } from 'react-native'
import type { PnlSummary, SocialProfile } from '../../api/social'
import { signedUsd } from '../../format/figures'
import { BRAND } from '../../i18n/brand'
import { fmtT, type LangCode, useT } from '../../i18n/i18n'
import { webHost } from '../../platform/settings'
import { Icon } from '../../ui/Icon'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { Text } from '../../ui/Text'
import { nameOf } from './nameOf'
import { plainText, tellSignal } from './tellTrade'
import { cleanSym } from './tokenTexts'

/** A user's trading result. Amounts are null when the user hides them. */
export type ShareCard = {
  userId?: number
  displayName?: string | null
  /**
   * Required because nameOf falls back to it when displayName is missing or blank.
   */
  handle: string
  avatarUrl?: string | null
  verified?: boolean
} & (
  | { type: 'pnl'; totalRealizedUsd?: number | null; positionsCount?: number }
  | {
      type: 'trade'
      symbol?: string
      side?: string
      sizeUsd?: number
      pnlUsd?: number
      tradeEventId?: number
    }
)

/** What a user's trades earned; positions are those that are still open. */
export const resultCard = (
  profile: SocialProfile,
  { totalRealizedUsd, positions = [] }: PnlSummary,
): ShareCard => {
  // Entries with a quantity of zero don't count: quantities of 2, 0 and 5 give 2. A missing list
  // is treated as empty and gives 0.
  const positionsCount = positions.filter(({ qty }) => qty > 0).length
  // The type comes after the spread, so a field of the same name in the profile can't replace it.
  return { ...profile, type: 'pnl', totalRealizedUsd, positionsCount }
}

export function ShareCardPicture({ card, lang }: { card: ShareCard; lang: LangCode }) {
  const t = useT()
  // A trade card without a symbol loses both the token tag and the sentence. Its caption and
  // result remain, because they depend on the type alone.
  const trade = card.type === 'trade' && card.symbol ? card : null
  // Stays undefined for trade cards, which leaves out the line with the count. That line tests for
  // undefined, not for a falsy value, so a count of 0 is still printed.
  const positions = card.type === 'pnl' ? card.positionsCount : undefined

  // The footer parses webHost on each render to print the bare host name. It must be a full URL
  // with a scheme, because new URL throws otherwise and the card would fail to render.
  return (
    <View style={styles.card}>
      <View style={styles.line}>
        <Text style={styles.brand}>{BRAND.name}</Text>
        <Text style={styles.tag}>{t('社交交易')}</Text>
      </View>

      <View style={styles.line}>
        <PersonAvatar person={card} size={40} />
        <View style={{ flex: 1 }}>
          <View style={styles.nameLine}>
            <Text numberOfLines={1} style={styles.name}>
              {nameOf(card)}
            </Text>
            {card.verified && <Icon name="verified" size={14} color="#fff" />}
          </View>
          <Text style={styles.faint}>@{card.handle}</Text>
        </View>
        {trade && <Text style={styles.tag}>{cleanSym(trade.symbol)}</Text>}
      </View>

      {trade && (
        <Text numberOfLines={2} style={styles.sentence}>
          {plainText(tellSignal({ ...trade, id: trade.tradeEventId }, lang))}
        </Text>
      )}

      <View>
        <Text style={styles.faint}>{t(card.type === 'pnl' ? '累计已实现盈亏' : '本笔盈亏')}</Text>
        <Result value={card.type === 'pnl' ? card.totalRealizedUsd : card.pnlUsd} />
        {positions !== undefined && (
          <Text style={styles.faint}>
            {fmtT(t(positions === 1 ? '1 个持仓' : '{n} 个持仓'), { n: positions })}
          </Text>
        )}
      </View>

      <Text style={styles.foot}>
        {t('在 Zelvian 上跟单交易')}
        {`  ·  ${new URL(webHost).hostname}`}
      </Text>
    </View>
  )
}

function Result({ value }: { value?: number | null }) {
  // Called before the early return, because hooks must run in the same order on each render.
  const t = useT()
  // The loose comparison catches undefined as well as null. Zero isn't caught and appears as a
  // figure.
  if (value == null) {
    return (
      <View style={styles.hidden}>
        <Icon name="shield" size={14} color={INK} />
        <Text style={{ color: INK, fontWeight: '600' }}>{t('已隐藏')}</Text>
      </View>
    )
  }
  // Only values below zero are red, so zero is green like a gain. A long amount shrinks to fit the
  // single line.
  return (
    <Text
      numberOfLines={1}
      adjustsFontSizeToFit
      style={[styles.figure, { color: value < 0 ? '#ff6b7d' : '#2fd07a' }]}
    >
      {signedUsd(value)}
    </Text>
  )
}

/** The picture looks the same whatever the app's own colours are. */
const INK = '#E8EDF8'

const styles = StyleSheet.create({
  card: { gap: 18, padding: 22, borderRadius: 20, backgroundColor: '#0e1424' },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  brand: { flex: 1, fontSize: 18, fontWeight: '700', color: '#fff' },
  tag: {
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: 8,
    overflow: 'hidden',
    backgroundColor: 'rgba(255,255,255,0.12)',
    color: INK,
    fontSize: 11,
    fontWeight: '600',
  },
  nameLine: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  name: { flexShrink: 1, fontSize: 16, fontWeight: '700', color: '#fff' },
  faint: { fontSize: 12, color: '#93A0BC' },
  sentence: { fontSize: 14, lineHeight: 21, color: INK },
  figure: { marginVertical: 4, fontSize: 38, fontWeight: '700' },
  hidden: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 6,
    marginVertical: 8,
    paddingHorizontal: 12,
    paddingVertical: 6,
    borderRadius: 999,
    backgroundColor: 'rgba(255,255,255,0.12)',
  },
  foot: { fontSize: 11, color: '#93A0BC' },
})
