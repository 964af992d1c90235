/*
 * Lays out a heading line with a "More" link above a sideways scrolling row of cards. The frame
 * shows whatever children it gets and doesn't count them, so the limit has to be applied where the
 * cards are made. The card styles are exported separately because the cards come from outside.
 */
import type { ReactNode } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'

/** A strip shows no more; the rest is behind "More". */
export const MOST_CARDS = 8

type Props = {
  /**
   * Shown as it is, so it has to be translated already, unlike the link label.
   */
  title: string
  /** Stands before the title. */
  mark?: ReactNode
  onMore: () => void
  children: ReactNode
}

/** A row of cards between two posts. */
export function Strip({ title, mark, onMore, children }: Props) {
  const t = useT()
  return (
    <View style={styles.strip}>
      <View style={styles.head}>
        {mark}
        <Text role="heading" style={styles.title}>
          {title}
        </Text>
        <LinkButton small label={t('更多')} onPress={onMore} />
      </View>
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        contentContainerStyle={styles.cards}
      >
        {children}
      </ScrollView>
    </View>
  )
}

/**
 * `flex: 1` on the title takes up the free width and pushes the link to the far edge. The side
 * padding of `cards` belongs to the scrolled content, so cards can slide right up to the edges of
 * the screen.
 */
const styles = StyleSheet.create({
  strip: { paddingVertical: 14 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 6, paddingHorizontal: 16 },
  title: { ...S.heading, flex: 1 },
  cards: { gap: 10, paddingHorizontal: 16, paddingTop: 10 },
})

export const stripCardStyles = StyleSheet.create({
  card: {
    width: 150,
    gap: 8,
    padding: 12,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: theme.color.border,
    backgroundColor: theme.color.surface,
  },
  title: { fontSize: 14, fontWeight: '700', color: theme.color.text },
  about: { fontSize: 12, color: theme.color.muted },
})
