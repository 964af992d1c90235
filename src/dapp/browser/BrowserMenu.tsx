/*
 * Shows the actions for the current page in a sheet: a row of icon tiles, then rows for
 * translation, the tabs and cancelling. The component holds no state, so the parent decides when
 * it is visible and what each action does. Except for cancelling, every choice closes the sheet
 * before its action runs.
 */
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon, type IconName } from '../../ui/Icon'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { TileLabel } from '../../ui/TileLabel'
import { Touch } from '../../ui/Touch'
import { disc, inRow } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'

type Props = {
  visible: boolean
  onClose(): void
  title: string
  /**
   * Shown as a badge next to the entry for the tabs.
   */
  tabCount: number
  onReload(): void
  /** Undefined if the site isn't connected. */
  onDisconnect?: () => void
  onCopyLink(): void
  onHome(): void
  onOpenOutside(): void
  onTranslate(): void
  onTabs(): void
}

export function BrowserMenu({ visible, onClose, title, tabCount, onDisconnect, ...on }: Props) {
  const t = useT()
  // Closing has to come first. The parent may keep a single state for its open panel, as with
  // `onTabs`, which opens another one; closing afterwards would reset that state and hide the new
  // panel.
  const closeAnd = (act: () => void) => () => {
    onClose()
    act()
  }
  // The labels are translated when they are rendered and also serve as React keys, so they must
  // differ from each other. There are four tiles, or five if the site can be disconnected.
  const actions: { icon: IconName; label: string; act: () => void }[] = [
    { icon: 'refresh', label: '刷新', act: on.onReload },
    ...(onDisconnect ? [{ icon: 'close', label: '断开连接', act: onDisconnect } as const] : []),
    { icon: 'copy', label: '复制链接', act: on.onCopyLink },
    { icon: 'home', label: '首页', act: on.onHome },
    { icon: 'external-link', label: '外部打开', act: on.onOpenOutside },
  ]

  return (
    <Sheet visible={visible} onClose={onClose} title={title}>
      <View style={styles.actions}>
        {actions.map(({ icon, label, act }) => (
          <Touch key={label} onPress={closeAnd(act)} style={styles.action}>
            <View style={[styles.disc, { backgroundColor: tc.card }]}>
              <Icon name={icon} size={22} color={tc.text} />
            </View>
            <TileLabel text={t(label)} style={styles.label} />
          </Touch>
        ))}
      </View>
      <View style={styles.rows}>
        <Touch onPress={closeAnd(on.onTranslate)} style={styles.row}>
          <Icon name="translate" size={20} color={tc.sub} />
          <Text style={styles.rowText}>{t('翻译页面')}</Text>
        </Touch>
        <Touch onPress={closeAnd(on.onTabs)} style={styles.row}>
          <Icon name="tabs" size={20} color={tc.sub} />
          <Text style={styles.rowText}>{t('标签')}</Text>
          <Text style={[styles.badge, { color: tc.chipText, backgroundColor: tc.chipBg }]}>
            {tabCount}
          </Text>
        </Touch>
        <Touch onPress={onClose} style={[styles.row, styles.cancel]}>
          <Text style={styles.cancelText}>{t('取消')}</Text>
        </Touch>
      </View>
    </Sheet>
  )
}

/**
 * `action` has `flex: 1`, so four or five tiles share the width equally. `rowText` takes the free
 * space of its row and thereby pushes the badge to the end.
 */
const styles = StyleSheet.create({
  actions: { flexDirection: 'row', justifyContent: 'space-between', gap: 6, paddingVertical: 6 },
  action: { flex: 1, alignItems: 'center', gap: 6 },
  disc: disc(50),
  label: { fontSize: 12, textAlign: 'center', color: tc.sub },
  rows: { borderTopWidth: 1, marginTop: 14, paddingTop: 4, borderColor: tc.segTrack },
  row: { ...inRow, gap: 12, paddingVertical: 14 },
  rowText: { flex: 1, fontSize: 16, fontWeight: '600', color: tc.text },
  badge: {
    fontSize: 13,
    fontWeight: '700',
    borderRadius: 10,
    paddingHorizontal: 9,
    paddingVertical: 3,
    overflow: 'hidden',
  },
  cancel: { justifyContent: 'center' },
  cancelText: { fontSize: 16, fontWeight: '700', color: tc.sub },
})
