import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useT } from '../i18n/i18n'
import { CheckRow } from './CheckRow'
import { Text } from './Text'
import { TR, tc } from './tradePalette'

/** Of the window's height: however much there is to say, what leaves the wallet stays in sight above it. */
const MAX_HEIGHT = 0.18

type Props = {
  /** Chinese source texts, the gravest first. */
  texts: string[]
  /** What has to be agreed to before the yes. */
  tick?: { label: string; on: boolean; onToggle(on: boolean): void; testID?: string }
  tone?: 'note' | 'danger'
}

/** What speaks against a payment or a signature, right above its tick: it goes to the foot of a sheet. */
export function Risks({ texts, tick, tone = 'note' }: Props) {
  const t = useT()
  const { height } = useWindowDimensions()
  const [color, backgroundColor] = {
    note: [tc.warnText, tc.warnBg],
    danger: [tc.sellOnTint, tc.sellTint],
  }[tone]
  if (texts.length === 0) return null
  return (
    <View testID="risks" style={[styles.box, { backgroundColor, borderColor: color }]}>
      <ScrollView style={{ flexGrow: 0, maxHeight: height * MAX_HEIGHT }}>
        {texts.map((text) => (
          <Text key={text} style={[styles.text, { color }]}>
            {t(text)}
          </Text>
        ))}
      </ScrollView>
      {tick && <CheckRow {...tick} color={color} />}
    </View>
  )
}

const styles = StyleSheet.create({
  box: { gap: 8, marginTop: 12, padding: 12, borderWidth: 1, borderRadius: TR.radius.card },
  text: { marginBottom: 4, fontSize: 13, lineHeight: 18, fontWeight: '600' },
})
