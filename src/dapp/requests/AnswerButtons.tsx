import { useEffect, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { Text } from '../../ui/Text'
import { TR, useTradeColors } from '../../ui/tradePalette'
import { GradientButton } from '../../ui/walletKit'

/** A page may time its request so that a tap meant for something else hits the yes. */
const SETTLE_MS = 500

type Props = {
  yes: string
  no: string
  onAnswer(agreed: boolean): void
  disabled?: boolean
  busy?: boolean
}

export function AnswerButtons({ yes, no, onAnswer, disabled, busy }: Props) {
  const tc = useTradeColors()
  const [hasSettled, setHasSettled] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setHasSettled(true), SETTLE_MS)
    return () => clearTimeout(timer)
  }, [])

  return (
    <View style={styles.buttons}>
      <Pressable
        role="button"
        disabled={busy}
        onPress={() => onAnswer(false)}
        style={[styles.no, { backgroundColor: tc.segTrack }, busy && { opacity: 0.5 }]}
      >
        <Text style={{ fontSize: 17, fontWeight: '700', color: tc.text }}>{no}</Text>
      </Pressable>
      <GradientButton
        label={yes}
        loading={busy}
        disabled={disabled || !hasSettled}
        onPress={() => onAnswer(true)}
        style={{ flex: 1 }}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', gap: 12, marginTop: 14 },
  no: {
    flex: 1,
    height: 54,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: TR.radius.pill,
  },
})
