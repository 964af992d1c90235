import { useEffect, useRef } from 'react'
import { AppState, Keyboard, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { useSharedElsewhere } from '../../platform/otherWindows'
import { TopLayer } from '../../platform/TopLayer'
import { useAppLock } from '../../platform/useAppLock'
import { useScreenGuard } from '../../platform/useScreenGuard'
import { KorriMark } from '../../ui/brandGraphics'
import { Text } from '../../ui/Text'
import { centred, color, ff } from '../../ui/theme'
import { useBusy } from '../../ui/useBusy'
import { GradientButton } from '../../ui/walletKit'
import { isSysAuthActive } from '../keys/sysAuth'
import { confirmDeviceAuth } from './deviceAuth'
import { currentMoment, isLongAway } from './isLongAway'

/** Covers the app while it is in the background, and shows the app lock. */
export function PrivacyAndLock() {
  const t = useT()
  const { enabled, sharingScreen, locked, covered } = useAppLock()
  const { busy, run } = useBusy()
  const backgroundSince = useRef<ReturnType<typeof currentMoment>>(null)

  // Another browser window shares its screen, possibly with this one: hide secrets only.
  const isSharedElsewhere = useSharedElsewhere()
  useScreenGuard(enabled && !sharingScreen && !isSharedElsewhere)

  useEffect(() => {
    const subscription = AppState.addEventListener('change', (state) => {
      if (state === 'active') {
        const wasLongAway = backgroundSince.current !== null && isLongAway(backgroundSince.current)
        backgroundSince.current = null
        useAppLock.setState(({ enabled, locked }) => ({
          covered: false,
          locked: locked || (enabled && wasLongAway),
        }))
      } else {
        // Also locks below an open prompt, which can stay open for hours.
        if (state === 'background') backgroundSince.current ??= currentMoment()
        if (!isSysAuthActive(state)) useAppLock.setState({ covered: true })
      }
    })
    return () => subscription.remove()
  }, [])

  const unlock = () =>
    run(async () => {
      // On a phone without a screen lock, the app could never be unlocked again.
      if (!(await confirmDeviceAuth(t('解锁 Zelvian')))) return
      // The passcode prompt puts the app in the background. Don't ask again after it.
      backgroundSince.current = null
      useAppLock.setState({ locked: false })
    })

  // Shows the prompt once for each lock. The button shows it again.
  useEffect(() => {
    if (!locked) return
    // On iPhones the keyboard would stay above the lock and write into the screen below.
    Keyboard.dismiss()
    void unlock()
  }, [locked])

  return (
    <TopLayer visible={covered || locked} blocking={locked}>
      <View style={styles.cover} testID={locked ? 'app-lock' : 'privacy-cover'}>
        <KorriMark size={72} variant="badge" />
        <Text style={styles.name}>Zelvian</Text>
        {locked && (
          <View style={styles.lock}>
            <Text style={styles.hint}>{t('已开启应用锁,验证后继续使用')}</Text>
            <GradientButton
              label={t(busy ? '验证中…' : '解锁')}
              disabled={busy}
              onPress={() => void unlock()}
              testID="app-unlock"
            />
          </View>
        )}
      </View>
    </TopLayer>
  )
}

const styles = StyleSheet.create({
  cover: { ...centred, flex: 1, gap: 14, backgroundColor: color.bg },
  name: { fontFamily: ff.bold, fontSize: 22, color: color.text },
  lock: { width: 240, marginTop: 16, gap: 16 },
  hint: { textAlign: 'center', color: color.muted },
})
