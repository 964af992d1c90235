/*
 * Draws the framed card for what a repost quotes. The kind decides the icon and the source label,
 * and that label shows only when the quote names no author. A quote without a `ref` can't be
 * opened, even if the caller passes `onPress`.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import type { PostQuote } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { OneLine, Text } from '../../ui/Text'
import { color, inRow } from '../../ui/theme'
import { cleanSym } from './tokenTexts'

type Props = { quote: PostQuote; onPress?: () => void }

/** The original post or signal in a repost. */
export function QuoteCard({ quote, onPress }: Props) {
  const t = useT()
  const isSignal = quote.kind === 'signal'
  // `==` matches both null and undefined.
  const isDeleted = quote.ref == null
  const source = isSignal ? t('聪明钱信号') : t('动态', '原帖')
  // Text that came with the quote stays visible even when the original is gone, and the notice
  // only fills in for missing text. With a `ref` but no text this is `false`, and the block below
  // is left out.
  const text = quote.text || (isDeleted && t('原内容已过期'))

  return (
    <Pressable disabled={isDeleted || !onPress} onPress={onPress} style={styles.box}>
      <View style={styles.head}>
        <Icon name={isSignal ? 'radar' : 'repost'} size={13} color={color.muted} />
        <OneLine style={styles.author}>
          {quote.author || source}
          {!!quote.symbol && `  ·  ${cleanSym(quote.symbol)}`}
        </OneLine>
      </View>
      {!!text && (
        <Text numberOfLines={3} style={styles.text}>
          {text}
        </Text>
      )}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  box: { padding: 12, gap: 4, borderWidth: 1, borderColor: color.border, borderRadius: 12 },
  head: { ...inRow, gap: 5 },
  author: { flex: 1, fontSize: 12, fontWeight: '600', color: color.muted },
  text: { fontSize: 13, lineHeight: 19, color: color.text },
})
