/*
 * Switches between the swap and the perpetuals view with a tab bar. The chosen segment is local
 * state that two sources write: taps on the tabs and the `seg` parameter of a link. Only the
 * chosen view is mounted, so switching unmounts the other one and drops its local state.
 */
import { useEffect, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { type TranslateArgs, useT } from '../i18n/i18n'
import { useParams } from '../navigation/useParams'
import { SpokenTitle } from '../ui/headers'
import { Text } from '../ui/Text'
import { color, ff } from '../ui/theme'
import { tc } from '../ui/tradePalette'
import { Perp } from './perp/Perp'
import { Swap } from './swap/Swap'

type Segment = 'swap' | 'perp'

/**
 * Each label is an argument list that is spread into `t`, which is why the second one can carry an
 * extra argument. The array order is the order of the tabs.
 */
const SEGMENTS: { key: Segment; label: TranslateArgs }[] = [
  { key: 'swap', label: ['兑换'] },
  { key: 'perp', label: ['合约', '永续'] },
]

/** Older links use names of former segments. */
const MEANT = new Map<string | undefined, Segment>([
  ['perp', 'perp'],
  ['swap', 'swap'],
  ['pro', 'swap'],
  ['stocks', 'swap'],
])

/** The trade tab with its two segments: swap and perpetuals. */
export function Trade() {
  const t = useT()
  // The tab can be opened without parameters, hence the empty object.
  const { seg, _ts } = useParams('trade') ?? {}
  // Reads the link in the first render already, so the right view is mounted at once. A missing or
  // unknown `seg` gives the swap view here, while the effect below keeps the current segment: a
  // user on `perp` stays there when an unknown name arrives, but `pro` moves them to `swap`.
  const [segment, setSegment] = useState(MEANT.get(seg) ?? 'swap')

  // A new `_ts` applies the same `seg` again.
  useEffect(() => setSegment((current) => MEANT.get(seg) ?? current), [seg, _ts])

  return (
    <View style={{ flex: 1, backgroundColor: tc.pageBg }}>
      <SpokenTitle title={t('交易')} />
      <View style={styles.bar} role="tablist">
        {SEGMENTS.map(({ key, label }) => {
          // Drives the accessibility state, the label style and the line below it. The line is
          // always rendered and only gets its colour here, so the labels don't move on a switch.
          const on = key === segment
          return (
            <Pressable
              key={key}
              role="tab"
              aria-selected={on}
              onPress={() => setSegment(key)}
              style={styles.segment}
              testID={`trade-${key}`}
            >
              <Text style={[styles.label, on ? styles.chosen : { color: color.muted }]}>
                {t(...label)}
              </Text>
              <View style={[styles.line, on && { backgroundColor: color.primary }]} />
            </Pressable>
          )
        })}
      </View>
      {segment === 'swap' ? <Swap /> : <Perp />}
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', gap: 22, paddingHorizontal: 16, height: 46 },
  segment: { justifyContent: 'flex-end', alignItems: 'center', gap: 6 },
  label: { fontSize: 17, fontFamily: ff.bodyMed },
  chosen: { color: color.text, fontFamily: ff.bold },
  line: { width: 22, height: 3, borderRadius: 2 },
})
