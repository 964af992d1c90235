import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import { GradientButton } from '../../ui/walletKit'

/**
 * In milliseconds. A site may time its request so that a tap meant for its page hits the confirm
 * button.
 */
const SETTLE_MS = 500

type Props = {
  yes: string
  no: string
  onAnswer(agreed: boolean): void
  disabled?: boolean
  busy?: boolean
}

/** Enables the confirm button once the screen hasn't been touched for a moment. */
export function AnswerButtons({ yes, no, onAnswer, disabled = false, busy }: Props) {
  const [hasSettled, setHasSettled] = useState(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  function settle() {
    clearTimeout(timer.current)
    timer.current = setTimeout(() => setHasSettled(true), SETTLE_MS)
  }
  useEffect(() => {
    setHasSettled(false)
    if (!disabled) settle()
    return () => clearTimeout(timer.current)
  }, [disabled])

  return (
    <View style={styles.buttons}>
      <Touch
        disabled={busy}
        onPress={() => onAnswer(false)}
        style={[styles.no, { backgroundColor: tc.segTrack }, busy && { opacity: 0.5 }]}
      >
        <Text style={{ fontSize: 17, fontWeight: '700', color: tc.text }}>{no}</Text>
      </Touch>
      <View
        style={{ flex: 1 }}
        onStartShouldSetResponderCapture={() => {
          if (!disabled && !hasSettled) settle()
          return false
        }}
      >
        <GradientButton
          label={yes}
          loading={busy}
          disabled={disabled || !hasSettled}
          onPress={() => onAnswer(true)}
          // Browsers report no clicks on a disabled button.
          style={!hasSettled && { pointerEvents: 'none' }}
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', gap: 12, marginTop: 14 },
  no: { ...centred, flex: 1, height: 54, borderRadius: TR.radius.pill },
})
