/*
 * Renders the first few visited addresses as a drop-down of links, each with the host and, if
 * there is one, the path below it. It holds no state: a tap hands the full URL to the parent, the
 * clear button reports a wish to clear, and the parent has to supply the changed list.
 */
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { keepEnd } from '../../platform/keepEnd'
import { LinkButton } from '../../ui/LinkButton'
import { OneLine, Text } from '../../ui/Text'
import { tc } from '../../ui/tradePalette'
import { dappHost, pathOf } from '../catalogue'

type Props = {
  /**
   * Each URL is also the React key of its row, so the list must not contain the same address
   * twice.
   */
  history: readonly string[]
  onOpen(url: string): void
  onClear(): void
}

/**
 * The slice keeps the front of the list: of 20 entries the first 8 appear, and an empty list
 * leaves just the title and the clear button.
 */
const ROWS = 8

/** Hangs under the address bar, over the page. */
export function RecentSites({ history, onOpen, onClear }: Props) {
  const t = useT()
  return (
    <View style={[styles.panel, { backgroundColor: tc.sheetBg, borderColor: tc.segTrack }]}>
      <View style={styles.head}>
        <Text style={styles.title}>{t('最近访问')}</Text>
        <LinkButton small label={t('清除')} onPress={onClear} />
      </View>
      <ScrollView keyboardShouldPersistTaps="handled">
        {history.slice(0, ROWS).map((url) => (
          <Pressable key={url} role="link" onPress={() => onOpen(url)} style={styles.site}>
            <Text {...keepEnd} style={[keepEnd.style, styles.host]}>
              {dappHost(url)}
            </Text>
            {!!pathOf(url) && <OneLine style={styles.url}>{pathOf(url)}</OneLine>}
          </Pressable>
        ))}
      </ScrollView>
    </View>
  )
}

const styles = StyleSheet.create({
  panel: {
    position: 'absolute',
    top: '100%',
    start: 0,
    end: 0,
    maxHeight: 420,
    paddingHorizontal: 16,
    paddingVertical: 10,
    borderBottomWidth: 1,
    borderBottomLeftRadius: 14,
    borderBottomRightRadius: 14,
    boxShadow: '0 12px 24px rgba(8,16,32,0.12)',
  },
  head: { flexDirection: 'row', justifyContent: 'space-between', paddingVertical: 6 },
  title: { fontSize: 13, fontWeight: '600', color: tc.sub },
  site: { paddingVertical: 9 },
  host: { fontSize: 15, fontWeight: '600', color: tc.text },
  url: { fontSize: 12, marginTop: 2, color: tc.sub },
})
