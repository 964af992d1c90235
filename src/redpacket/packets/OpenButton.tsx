/*
 * Draws the round button and turns it for as long as `isBusy` is true. The parent owns that flag;
 * this component only starts and stops the animation to match and blocks presses meanwhile.
 */
import { useEffect, useRef } from 'react'
import { Animated, Easing, StyleSheet } from 'react-native'
import { useT } from '../../i18n/i18n'
import { nativeDriver } from '../../platform/animationDriver'
import { OneLine } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { disc, ff } from '../../ui/theme'
import { useSingleTap } from '../../ui/useSingleTap'
import { RP } from './looks'

const TURN_MS = 700

/** The golden button that opens a packet. It spins during the request. */
export function OpenButton({ isBusy, onPress }: { isBusy: boolean; onPress: () => void }) {
  const t = useT()
  const press = useSingleTap(onPress)
  // The ref keeps one animated value for the component's lifetime; a new one per render would
  // restart the turn.
  const rotation = useRef(new Animated.Value(0)).current

  useEffect(() => {
    if (!isBusy) return
    const spin = Animated.loop(
      Animated.timing(rotation, {
        toValue: 1,
        duration: TURN_MS,
        easing: Easing.linear,
        useNativeDriver: nativeDriver,
      }),
    )
    spin.start()
    // Runs when the request ends or the button unmounts. Setting the value to 0 puts the seal
    // upright again instead of leaving it tilted where it stopped.
    return () => {
      spin.stop()
      rotation.setValue(0)
    }
  }, [isBusy, rotation])

  // A value of 0.5 means 180 degrees. Both ends look the same, so the loop repeats without a
  // visible jump.
  const rotate = rotation.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '360deg'] })
  return (
    <Animated.View style={{ transform: [{ rotate }] }}>
      <Touch disabled={isBusy} onPress={press} style={styles.seal} testID="redpacket-grab">
        <OneLine adjustsFontSizeToFit style={styles.label}>
          {isBusy ? '…' : t('开')}
        </OneLine>
      </Touch>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  seal: { ...disc(96), margin: 8, padding: 8, backgroundColor: RP.gold },
  label: { fontFamily: ff.display, fontSize: 26, color: '#7A1D20', textAlign: 'center' },
})
