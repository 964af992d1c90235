/*
 * Shows the open tabs as a two-column grid in a sheet. Each cell combines a card that selects the
 * tab with a close button laid over its corner. The list and the active tab belong to the parent,
 * so a press reports just the tab ID and the grid changes when new props arrive.
 */
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { truncateStart } from '../../platform/truncateStart'
import { Icon } from '../../ui/Icon'
import { IconButton } from '../../ui/IconButton'
import { Sheet } from '../../ui/Sheet'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { tc } from '../../ui/tradePalette'
import { pathOf } from '../catalogue'
import { DappLogo } from '../DappLogo'
import type { BrowserTab } from './browserSession'

type Props = {
  visible: boolean
  /**
   * Serves both the dismissal of the sheet and its confirm button, as there is nothing to save.
   */
  onClose(): void
  tabs: readonly BrowserTab[]
  /**
   * Affects nothing but the border colour of the matching card. If no tab has this ID, no card is
   * highlighted.
   */
  activeId: string
  onShow(tabId: string): void
  onCloseTab(tabId: string): void
}

export function TabGrid({ visible, onClose, tabs, activeId, onShow, onCloseTab }: Props) {
  const t = useT()
  return (
    <Sheet
      visible={visible}
      onClose={onClose}
      title={t('打开的页面')}
      cta={t('完成')}
      onCta={onClose}
      scroll
    >
      <View style={styles.grid}>
        {tabs.map(({ id, url, label }) => (
          <View key={id} style={styles.cell}>
            <Touch
              aria-label={label || t('新标签')}
              onPress={() => onShow(id)}
              style={[
                styles.card,
                { backgroundColor: tc.card },
                id === activeId && { borderColor: tc.btnBlue },
              ]}
            >
              {url && url !== 'about:blank' ? (
                <DappLogo url={url} name={label} size={56} />
              ) : (
                <Icon name="plus" size={40} color={tc.faint} />
              )}
              <Text {...truncateStart} style={[truncateStart.style, styles.label]}>
                {label || t('新标签')}
              </Text>
              {!!pathOf(url) && <OneLine style={styles.path}>{pathOf(url)}</OneLine>}
            </Touch>
            <IconButton
              icon="close"
              label={`${t('关闭')} ${label}`}
              color={tc.sub}
              onPress={() => onCloseTab(id)}
              style={styles.close}
            />
          </View>
        ))}
      </View>
    </Sheet>
  )
}

/**
 * The grid margin of -6 cancels the outer cell padding of 6, so cards align with the sheet's
 * content and stay 12 apart. The transparent border reserves its 2 points, which keeps a card from
 * changing size when it becomes active. The path's margin of -8 reduces the card's gap of 10 to 2.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', margin: -6 },
  cell: { width: '50%', padding: 6 },
  card: {
    alignItems: 'center',
    gap: 10,
    borderRadius: 14,
    borderWidth: 2,
    borderColor: 'transparent',
    paddingHorizontal: 12,
    paddingVertical: 20,
  },
  path: { fontSize: 12, marginTop: -8, color: tc.sub },
  label: { fontSize: 14, fontWeight: '600', color: tc.text },
  close: { position: 'absolute', top: 18, end: 18 },
})
