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
import { isLongAway, thisMoment } from './isLongAway'

/** Hides the app while it is not in use, and locks it when the user wants that. */
export function PrivacyAndLock() {
  const t = useT()
  const { enabled, sharingScreen, locked, covered } = useAppLock()
  const { busy, run } = useBusy()
  const backgroundSince = useRef<ReturnType<typeof thisMoment>>(null)

  // Another window shares its screen, perhaps this one with it: only secrets are hidden then.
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
        // Also below a prompt, which can be left open for hours.
        if (state === 'background') backgroundSince.current ??= thisMoment()
        if (!isSysAuthActive(state)) useAppLock.setState({ covered: true })
      }
    })
    return () => subscription.remove()
  }, [])

  const unlock = () =>
    run(async () => {
      // A phone whose lock was taken off, or a new one that has none yet, could never open the app again.
      if (!(await confirmDeviceAuth(t('解锁 Zelvian')))) return
      backgroundSince.current = null // a code prompt takes the whole screen: it asks once, however long that took
      useAppLock.setState({ locked: false })
    })

  // Asks by itself once for each lock; the button asks again.
  useEffect(() => {
    if (!locked) return
    Keyboard.dismiss() // on iPhones it stays above the lock, and would write into what lies below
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
