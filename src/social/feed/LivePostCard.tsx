/*
 * Draws a live post as a row whose tag, tap targets and enter button all follow from whether the
 * room has ended. While it runs, the row and the avatar's live tap both call onOpen; afterwards
 * only onAuthor is left.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import type { Post } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { useTheme, useThemedStyles } from '../../ui/theme'
import { FeedAvatar, LIVE_RED } from '../kit/FeedAvatar'
import { FirstLine } from '../kit/FirstLine'
import { makeFeedRowStyles } from './feedRowStyles'

type Props = { post: Post; onOpen: () => void; onAuthor: () => void }

/** Tells of a live room and opens it while it runs. */
export function LivePostCard({ post, onOpen, onAuthor }: Props) {
  const t = useT()
  const { color } = useTheme()
  const rowStyles = useThemedStyles(makeFeedRowStyles)
  // A post without live data counts as running, since only a set flag ends it.
  const ended = Boolean(post.live?.ended)
  return (
    <Pressable disabled={ended} onPress={onOpen} style={rowStyles.row}>
      <FeedAvatar author={post.author} onPress={onAuthor} onLive={ended ? undefined : onOpen} />
      <View style={rowStyles.column}>
        <FirstLine
          author={post.author}
          onAuthor={onAuthor}
          tag={t(ended ? '直播已结束' : '正在直播')}
          tagColor={ended ? color.muted : LIVE_RED}
          time={post.createdAt}
        />
        <View style={styles.line}>
          <Text numberOfLines={2} style={[rowStyles.text, { flex: 1 }]}>
            {post.text || t('直播')}
          </Text>
          {!ended && <Text style={styles.enter}>{t('进入')}</Text>}
        </View>
      </View>
    </Pressable>
  )
}

/**
 * Static, unlike rowStyles, because nothing in it depends on the palette. The overflow setting
 * makes iOS clip the background of the Text to its rounded corners.
 */
const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  enter: {
    paddingHorizontal: 14,
    paddingVertical: 5,
    borderRadius: 14,
    overflow: 'hidden',
    backgroundColor: LIVE_RED,
    color: '#fff',
    fontSize: 13,
    fontWeight: '700',
  },
})
