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
  /** Which data the candles are: others than before are shown from their latest bar. */
  dataKey: string
  loading?: boolean
}

const AVERAGES = [10, 30, 60]

/** The chart's page loads nothing and leads nowhere, its maker's mark included. */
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

/** Prices over time, as candles with volume and averages or as a plain line. */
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
