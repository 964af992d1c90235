/*
 * Closes the list with one of three things: a spinner while a page loads, a button that loads
 * more, or a note that nothing is left.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { centred } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import type { TxPages } from './useTxPages'

/** Says whether there are older transactions, and fetches them. */
export function HistoryEnd({ pages: { status, hasMore, loadMore } }: { pages: TxPages }) {
  const t = useT()
  // A failed attempt shows the button regardless of `hasMore`, so the user can always try again.
  const failed = status === 'moreFailed'
  return (
    <View style={styles.end}>
      {status === 'loadingMore' ? (
        <ActivityIndicator color={tc.link} />
      ) : failed || hasMore ? (
        <LinkButton
          label={t(failed ? '加载更多失败,点此重试' : '加载更多')}
          onPress={() => void loadMore()}
        />
      ) : (
        <Text style={{ fontSize: 13, color: tc.sub }}>{t('没有更多记录了')}</Text>
      )}
    </View>
  )
}

/**
 * The minimum height limits jumps when the spinner replaces the button.
 */
const styles = StyleSheet.create({
  end: { ...centred, minHeight: 56, paddingTop: 8 },
})
