import { StyleSheet, View } from 'react-native'
import { Icon } from '../../ui/Icon'
import { square } from '../../ui/theme'
import { TR, type TradePalette } from '../../ui/tradePalette'
import type { WalletNotice } from './computeNotices'

/** What cannot wait is a warning, the rest a reminder. */
export function noticeColors(kind: WalletNotice['kind'], tc: TradePalette) {
  return kind === 'readonly'
    ? { background: tc.warnBg, text: tc.warnText }
    : { background: tc.chipBg, text: tc.chipText }
}

export function NoticeBadge({ kind, tc }: { kind: WalletNotice['kind']; tc: TradePalette }) {
  const { background, text } = noticeColors(kind, tc)
  return (
    <View style={[styles.badge, { backgroundColor: background }]}>
      <Icon name={kind === 'readonly' ? 'warning' : 'shield'} size={18} color={text} />
    </View>
  )
}

const styles = StyleSheet.create({
  badge: { ...square(36), borderRadius: TR.radius.chip },
})
