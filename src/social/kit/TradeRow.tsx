/*
 * Lays out one shared trade: the author's picture, a head line with name and result, the narrated
 * sentence, and a last line with age and market cap. The author and the token react to presses
 * only through the handlers passed in. The local Result settles what stands at the end of the head
 * line, using the same rules about private amounts as the sentences in describeTrade.
 */
import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import type { SocialTrade } from '../../api/social'
import { timeAgo } from '../../format/times'
import { isChinese, type LangCode, useT } from '../../i18n/i18n'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { OneLine, Text } from '../../ui/Text'
import { color, inRow } from '../../ui/theme'
import { useNow } from '../../ui/useNow'
import { resultOf, tradeAction } from './describeTrade'
import { Gain } from './Gain'
import { VerifiedMark } from './marks'
import { Narration } from './Narration'
import { nameOf } from './nameOf'
import { atMarketCap } from './tokenTexts'

type Props = {
  trade: SocialTrade
  lang: LangCode
  /**
   * Serves both the picture and the name. Without it, both are disabled.
   */
  onAuthor?: () => void
  onToken?: () => void
  /** Shown next to the result. */
  children?: ReactNode
}

/** A shared trade with its author and result. */
export function TradeRow({ trade, lang, onAuthor, onToken, children }: Props) {
  const { author } = trade
  // An empty age or market cap is filtered out before joining, so no separator is left dangling.
  const age = timeAgo(trade.blockTime, useNow())
  const marketCap = atMarketCap(trade.marketCapUsd, isChinese(lang))

  return (
    <View style={styles.row}>
      <Pressable aria-label={nameOf(author)} disabled={!onAuthor} onPress={onAuthor}>
        <PersonAvatar person={author} size={38} />
      </Pressable>
      <View style={styles.column}>
        <View style={styles.head}>
          <Pressable disabled={!onAuthor} onPress={onAuthor} style={styles.who}>
            <OneLine style={styles.name}>{nameOf(author)}</OneLine>
            {author.verified && <VerifiedMark />}
          </Pressable>
          <Result trade={trade} />
          {children}
        </View>
        <Narration trade={trade} size={13} onToken={onToken} />
        <OneLine style={styles.sub}>{[age, marketCap].filter(Boolean).join('  ·  ')}</OneLine>
      </View>
    </View>
  )
}

/** Shows the profit or loss. Without one, shows the kind of trade. */
function Result({ trade }: { trade: SocialTrade }) {
  const t = useT()
  // Null if there is nothing to share, including amounts that would print as $0. A masked trade
  // still yields its percentage if it has one, so a masked trade at 5 percent shows +5.00%.
  const result = resultOf(trade)
  if (result) return <Gain text={result} style={styles.result} />
  // Reached only without a result, so the label for hidden amounts appears when a masked trade has
  // no percentage either. The const assertion keeps the tone a literal type, which the lookup in
  // color needs.
  const { label, tone } = trade.pnlMasked
    ? ({ label: '已隐藏', tone: 'muted' } as const)
    : tradeAction(trade)
  return <Text style={[styles.result, { color: color[tone] }]}>{t(label)}</Text>
}

/**
 * The automatic start margin pushes the result to the end of the head line, while the name shrinks
 * to make room.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    gap: 10,
    paddingVertical: 12,
    borderBottomWidth: 1,
    borderBottomColor: color.border,
  },
  column: { flex: 1, gap: 3 },
  head: { ...inRow, gap: 8 },
  who: { ...inRow, gap: 4, flexShrink: 1 },
  name: { flexShrink: 1, fontSize: 15, fontWeight: '700', color: color.text },
  result: { marginStart: 'auto', fontSize: 13, fontWeight: '700' },
  sub: { fontSize: 11, color: color.muted },
})
