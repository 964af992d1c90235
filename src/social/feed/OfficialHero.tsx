/*
 * Draws an announcement as a bordered card: a head line with badge, optional symbol and age, then
 * up to five lines of text and a like button. It keeps no copy of the like: the count and the
 * active state come from the post, and taps go to the caller's handlers.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import type { Post } from '../../api/social'
import { feedAge } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { color, inRow } from '../../ui/theme'
import { useNow } from '../../ui/useNow'
import { CountButton } from '../kit/InteractionBar'
import { SymbolTag } from '../kit/SymbolTag'

type Props = { post: Post; onOpen: () => void; onLike: () => void }

/** An official announcement. */
export function OfficialHero({ post, onOpen, onLike }: Props) {
  const t = useT()
  // The age is worked out against this value at each render, so it moves on when useNow delivers a
  // later time.
  const now = useNow()
  return (
    <Pressable onPress={onOpen} style={styles.card}>
      <View style={styles.head}>
        <View style={styles.badge}>
          <Icon name="verified" filled size={13} color={color.blueInk} />
          <Text style={styles.badgeText}>{t('官方')}</Text>
        </View>
        {!!post.symbol && <SymbolTag symbol={post.symbol} />}
        <Text style={styles.time}>{feedAge(post.createdAt, now)}</Text>
      </View>
      {!!post.text && (
        <Text numberOfLines={5} style={styles.text}>
          {post.text}
        </Text>
      )}
      <CountButton
        icon="like"
        label={t('点赞')}
        count={post.likeCount}
        active={post.liked}
        onPress={onLike}
      />
    </Pressable>
  )
}

/**
 * In the head, the auto start margin of time takes up the free space. That pushes the age to the
 * far end whether or not a symbol stands before it.
 */
const styles = StyleSheet.create({
  card: {
    gap: 10,
    marginHorizontal: 16,
    marginVertical: 10,
    padding: 14,
    borderWidth: 1.5,
    borderColor: color.primary,
    borderRadius: 14,
    backgroundColor: color.surface,
  },
  head: { ...inRow, gap: 8 },
  badge: {
    ...inRow,
    gap: 4,
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: 999,
    backgroundColor: color.primaryTint,
  },
  badgeText: { fontSize: 12, fontWeight: '700', color: color.blueInk },
  time: { marginStart: 'auto', fontSize: 12, color: color.muted },
  text: { fontSize: 15, lineHeight: 22, color: color.text },
})
