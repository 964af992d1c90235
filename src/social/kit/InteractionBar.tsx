/*
 * Shows how often a post was liked, commented on and reposted, as three buttons in a row.
 * `InteractionBar` hands each number and its handler to `CountButton`, which can also be used
 * alone. Neither keeps any state, so a new count or colour appears only when the caller passes new
 * props.
 */
import { StyleSheet, View } from 'react-native'
import type { Post } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { Icon, type IconName } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { inRow, theme } from '../../ui/theme'

type Props = Pick<Post, 'likeCount' | 'commentCount' | 'repostCount' | 'liked'> &
  Record<'onLike' | 'onComment' | 'onRepost', () => void>

/**
 * `...on` gathers what is left of the props, the three handlers, so `on.onLike` is the caller's
 * `onLike`.
 */
export function InteractionBar({ likeCount, commentCount, repostCount, liked, ...on }: Props) {
  const t = useT()
  return (
    <View style={{ flexDirection: 'row', gap: 32 }}>
      <CountButton
        icon="like"
        label={t('点赞')}
        count={likeCount}
        active={!!liked}
        onPress={on.onLike}
      />
      <CountButton icon="comment" label={t('评论')} count={commentCount} onPress={on.onComment} />
      <CountButton icon="repost" label={t('转发')} count={repostCount} onPress={on.onRepost} />
    </View>
  )
}

type ButtonProps = {
  icon: IconName
  /** Label for screen readers. */
  label: string
  /**
   * Zero or nothing hides the number and leaves it out of the spoken label too: 3 is read as the
   * label and "3", 0 as the label alone.
   */
  count?: number
  /**
   * Leave it out for a button that has no on and off state, as comment and repost do.
   * `aria-pressed` is then undefined rather than false.
   */
  active?: boolean
  onPress: () => void
}

/** An icon with a number. Red after the user has tapped it. */
export function CountButton({ icon, label, count = 0, active, onPress }: ButtonProps) {
  const color = active ? theme.color.redInk : theme.color.muted
  return (
    <Touch
      aria-label={count > 0 ? `${label} ${count}` : label}
      aria-pressed={active}
      onPress={onPress}
      style={styles.button}
    >
      <Icon name={icon} size={18} color={color} filled={active} />
      {count > 0 && <Text style={{ fontSize: 13, color }}>{count}</Text>}
    </Touch>
  )
}

/**
 * Each negative margin has to equal its padding, 13 and 12, so change them in pairs.
 */
const styles = StyleSheet.create({
  // Enlarges the touch area without changing the layout.
  button: {
    ...inRow,
    alignSelf: 'flex-start',
    gap: 5,
    paddingHorizontal: 13,
    paddingVertical: 12,
    marginHorizontal: -13,
    marginVertical: -12,
  },
})
