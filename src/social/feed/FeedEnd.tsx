/*
 * Draws the foot of a feed from the status and cursor that useFeed holds for the given scope. A
 * failed status wins over the cursor. Otherwise a cursor means more posts to come, and none means
 * the end.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { type Scope, useFeed } from '../kit/useFeed'

/** What comes after the last post: more, nothing, or another try. */
export function FeedEnd({ scope }: { scope: Scope }) {
  const t = useT()
  const { status, cursor } = useFeed((feeds) => feeds[scope])
  // The retry picks one of these: loadMore goes on from a cursor, reload starts over when there is
  // none.
  const { reload, loadMore } = useFeed.getState()
  return (
    <View style={styles.end}>
      {status === 'failed' ? (
        <LinkButton
          label={t('加载更多失败,点此重试')}
          onPress={() => void (cursor ? loadMore(scope) : reload(scope))}
        />
      ) : cursor ? (
        <ActivityIndicator size="small" color={theme.color.primary} />
      ) : (
        <Text style={{ fontSize: 13, color: theme.color.muted }}>{t('已全部看完')}</Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  end: { alignItems: 'center', justifyContent: 'center', minHeight: 64 },
})
