/*
 * Heads a request with the icon of the site, a title and an optional second line. It keeps no
 * state and shows the texts as the caller passes them.
 */
import { StyleSheet, View } from 'react-native'
import { Text } from '../../ui/Text'
import { TR, useTradeColors } from '../../ui/tradePalette'
import { WebImage } from '../WebImage'

type Props = { host: string; title: string; subtitle?: string }

/** Which site asks, and for what. */
export function SiteHeader({ host, title, subtitle }: Props) {
  const tc = useTradeColors()
  // An empty host would give an address without a site, so a plain box takes the place of the
  // icon.
  return (
    <View style={styles.header}>
      {host ? (
        <WebImage url={`https://${host}`} name={host} size={42} />
      ) : (
        <View style={[styles.noIcon, { backgroundColor: tc.segTrack }]} />
      )}
      <View style={{ flex: 1, gap: 2 }}>
        <Text testID="request-title" style={[styles.title, { color: tc.text }]}>
          {title}
        </Text>
        {subtitle && (
          <Text testID="request-host" style={{ fontSize: 13, color: tc.sub }}>
            {subtitle}
          </Text>
        )}
      </View>
    </View>
  )
}

/**
 * The box has the same 42 by 42 size as the icon, so the title starts at the same place with and
 * without a host.
 */
const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', gap: 12, marginBottom: 12 },
  title: { fontSize: 16, lineHeight: 23, fontWeight: '700' },
  noIcon: { width: 42, height: 42, borderRadius: TR.radius.chip },
})
