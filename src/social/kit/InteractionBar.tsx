import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon, type IconName } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'

type Props = {
  likeCount?: number
  commentCount?: number
  repostCount?: number
  liked?: boolean
  onLike?: () => void
  onComment?: () => void
  onRepost?: () => void
  busy?: boolean
}

export function InteractionBar({ liked = false, busy = false, ...props }: Props) {
  const t = useT()
  return (
    <View style={styles.bar}>
      <CountButton
        icon="like"
        label={t('点赞')}
        count={props.likeCount}
        active={liked}
        onPress={props.onLike}
        busy={busy}
      />
      <CountButton
        icon="comment"
        label={t('评论')}
        count={props.commentCount}
        onPress={props.onComment}
        busy={busy}
      />
      <CountButton
        icon="repost"
        label={t('转发')}
        count={props.repostCount}
        onPress={props.onRepost}
        busy={busy}
      />
    </View>
  )
}

type ButtonProps = {
  icon: IconName
  /** Read out in place of the icon. */
  label: string
  count?: number
  active?: boolean
  busy?: boolean
  onPress?: () => void
}

/** An icon with its count; red once the user has added to it. */
export function CountButton({ icon, label, count = 0, active, busy, onPress }: ButtonProps) {
  const color = active ? theme.color.redInk : theme.color.muted
  return (
    <Pressable
      role="button"
      aria-label={count > 0 ? `${label} ${count}` : label}
      aria-pressed={active}
      disabled={busy || !onPress}
      onPress={onPress}
      style={styles.button}
    >
      <Icon name={icon} size={18} color={color} filled={active} />
      {count > 0 && <Text style={{ fontSize: 13, color }}>{count}</Text>}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', gap: 32 },
  // Room for a finger, which takes none from what stands around.
  button: {
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    paddingHorizontal: 13,
    paddingVertical: 12,
    marginHorizontal: -13,
    marginVertical: -12,
  },
})
