import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useT } from '../i18n/i18n'
import { CheckRow } from './CheckRow'
import { Text } from './Text'
import { TR, tc } from './tradePalette'

/** Share of the window's height. Longer lists scroll, so that the amounts above stay visible. */
const MAX_HEIGHT = 0.18

type Props = {
  /** Source texts, the most serious first. */
  texts: string[]
  /** The statement that the user has to tick before confirming. */
  tick?: { label: string; on: boolean; onToggle(on: boolean): void; testID?: string }
  tone?: 'note' | 'danger'
}

/** Lists the risks of a payment or signature, directly above the checkbox. Belongs in the `foot` of a sheet. */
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
