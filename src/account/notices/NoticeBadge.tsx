/*
 * Turns the kind of a notice into a pair of colours and draws an icon badge with them; the
 * one-line strip uses the same colours without the badge.
 */
import { StyleSheet, View } from 'react-native'
import { Icon } from '../../ui/Icon'
import { square } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import type { WalletNotice } from './computeNotices'

/** A warning for urgent notices, otherwise a reminder. */
export function noticeColors(kind: WalletNotice['kind']) {
  // "recovery" and "seed" share the second pair. The badge picks its icon by the same test, so a
  // new urgent kind has to be added in both places.
  return kind === 'readonly'
    ? { background: tc.warnBg, text: tc.warnText }
    : { background: tc.chipBg, text: tc.chipText }
}

export function NoticeBadge({ kind }: { kind: WalletNotice['kind'] }) {
  const { background, text } = noticeColors(kind)
  return (
    <View style={[styles.badge, { backgroundColor: background }]}>
      <Icon name={kind === 'readonly' ? 'warning' : 'shield'} size={18} color={text} />
    </View>
  )
}

const styles = StyleSheet.create({
  badge: { ...square(36), borderRadius: TR.radius.chip },
})
