import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { useTradeColors } from '../../ui/tradePalette'
import { sponsorshipHint } from './rules/sponsorship'
import type { SendDraft } from './useSendDraft'

/** Where the service offers it: let it pay the network fee, and on what terms it does. */
export function SponsorChoice({ gas }: { gas: SendDraft['gas'] }) {
  const t = useT()
  const tc = useTradeColors()
  if (!gas.offered) return null
  return (
    <View style={{ marginTop: 12 }}>
      <CheckRow
        on={gas.wanted}
        label={t('使用 Gas 代付')}
        onPress={() => gas.setWanted(!gas.wanted)}
        testID="send-sponsor"
      />
      <Text style={[styles.hint, { color: tc.sub }]} testID="send-sponsor-hint">
        {sponsorshipHint(gas.status, gas.quote, gas.quoting, t)}
      </Text>
    </View>
  )
}

export function CheckRow(props: {
  on: boolean
  label: string
  onPress: () => void
  testID: string
}) {
  const tc = useTradeColors()
  return (
    <Pressable
      style={styles.check}
      onPress={props.onPress}
      accessibilityRole="checkbox"
      aria-checked={props.on}
      testID={props.testID}
    >
      <View
        style={[
          styles.tick,
          { borderColor: tc.faint },
          props.on && { borderColor: tc.btnBlue, backgroundColor: tc.btnBlue },
        ]}
      >
        {props.on && <Icon name="check" size={14} color={tc.onBlue} strokeWidth={3} />}
      </View>
      <Text style={{ flex: 1, fontSize: 14, color: tc.text }}>{props.label}</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  hint: { fontSize: 13, marginTop: 6, marginStart: 32 },
  check: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  tick: {
    width: 22,
    height: 22,
    borderRadius: 6,
    borderWidth: 1.5,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
