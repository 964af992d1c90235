import { memo, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { centred } from '../../../ui/theme'
import type { Candle } from './bars'
import ChartPage from './ChartPage'
import type { ChartColors, ChartMode } from './drawChart'
import type { ChartLang } from './figures'

type Props = {
  candles: readonly Candle[]
  mode?: ChartMode
  height: number
  colors: ChartColors
  lang: ChartLang
  maPeriods?: readonly number[]
  /** Identifies the data. After a change, the chart scrolls to the latest bar. */
  dataKey: string
  loading?: boolean
}

const AVERAGES = [10, 30, 60]

/** Blocks all requests and links of the chart's page. */
const webView = {
  useExpoDOMWebView: false,
  scrollEnabled: false,
  bounces: false,
  nestedScrollEnabled: true,
  overScrollMode: 'never',
  androidLayerType: 'hardware',
  setSupportMultipleWindows: false,
  onShouldStartLoadWithRequest: ({ url }: { url: string }) => !/^https?:/i.test(url) || __DEV__,
} as const

/** A price chart with candles, volume and moving averages, or with a line. */
export const KlineChart = memo(function KlineChart({
  candles,
  mode = 'candle',
  height,
  colors,
  lang,
  maPeriods = AVERAGES,
  dataKey,
  loading = false,
}: Props) {
  const [ready, setReady] = useState(false)
  return (
    <View style={{ height, backgroundColor: colors.bg }}>
      <ChartPage
        candles={candles}
        mode={mode}
        dataKey={dataKey}
        look={{ colors, lang, maPeriods }}
        onReady={async () => setReady(true)}
        dom={webView}
      />
      {(loading || !ready) && (
        <View pointerEvents="none" style={styles.spinner}>
          <ActivityIndicator color={colors.crosshair} />
        </View>
      )}
    </View>
  )
})

const styles = StyleSheet.create({
  spinner: { ...StyleSheet.absoluteFill, ...centred },
})
