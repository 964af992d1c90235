import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { truncateStart } from '../../platform/truncateStart'
import { Icon } from '../../ui/Icon'
import { Heading, OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, inRow, S } from '../../ui/theme'
import { clearHistory } from '../browser/history'
import { dappHost, pathOf } from '../catalogue'
import { DappLogo } from '../DappLogo'

type Props = { visits: readonly string[]; onOpen: (url: string) => void }

export function RecentVisits({ visits, onOpen }: Props) {
  const t = useT()
  return (
    <View>
      <View style={styles.head}>
        <Heading style={S.section}>{t('最近访问')}</Heading>
        <Touch onPress={() => void clearHistory()} hitSlop={8}>
          <Text style={styles.clear}>{t('清除')}</Text>
        </Touch>
      </View>
      {visits.map((url) => (
        <Touch key={url} style={styles.row} onPress={() => onOpen(url)}>
          <DappLogo url={url} name={dappHost(url)} size={28} />
          <View style={{ flex: 1, minWidth: 0 }}>
            <Text {...truncateStart} style={[truncateStart.style, styles.host]}>
              {dappHost(url) || url}
            </Text>
            {!!pathOf(url) && <OneLine style={S.small}>{pathOf(url)}</OneLine>}
          </View>
          <Icon name="chevron-right" size={16} color={color.muted} />
        </Touch>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'flex-end', justifyContent: 'space-between' },
  clear: { fontSize: 13, color: color.muted, marginBottom: 10 },
  row: { ...inRow, gap: 12, minHeight: 52, borderBottomWidth: 1, borderBottomColor: color.border },
  host: { fontSize: 15, color: color.text },
})
