/*
 * Builds the root of the app: the navigator, with sheets, dialogs and hosts for keys, alerts,
 * toasts and the lock around it. Start-up work runs in effects beside the render, and some of it
 * waits until the app is idle. An update found there travels through local state to a dialog,
 * which waits for a moment when the user can be interrupted. The navigator is mounted only once
 * the session has loaded and the lock state is known.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { Dimensions, StatusBar, StyleSheet, View } from 'react-native'
import {
  initialWindowMetrics,
  SafeAreaProvider,
  SafeAreaView,
} from 'react-native-safe-area-context'
import { MpcWorkerPkHost } from '../account/keys/MpcWorkerPkHost'
import { MpcWorkerV2Host } from '../account/keys/MpcWorkerV2Host'
import { PrivacyAndLock } from '../account/lock/PrivacyAndLock'
import { requestOnboardingClose } from '../account/onboarding/closeHandler'
import { RecoveryCodeModal } from '../account/recovery/RecoveryCodeModal'
import { useSession, useSessionOf } from '../account/session'
import { checkForUpdate, type UpdateInfo } from '../account/settings/updates/checkForUpdate'
import { startOta } from '../account/settings/updates/startOta'
import { UpdateDialog } from '../account/settings/updates/UpdateDialog'
import { useCanInterrupt } from '../account/useCanInterrupt'
import { useI18n } from '../i18n/i18n'
import { lazyScreen } from '../navigation/lazyScreen'
import { AlertHost } from '../platform/alert'
import { DeviceAuthHost } from '../platform/deviceAuth'
import { GestureRoot } from '../platform/GestureRoot'
import { ContentArea } from '../platform/KeyboardAvoider'
import { reloadOnSessionChange } from '../platform/otherWindows'
import { useAppLock, useIsAppVisible } from '../platform/useAppLock'
import { whenIdle } from '../platform/whenIdle'
import { Spinner } from '../ui/ScreenFrame'
import { color } from '../ui/theme'
import { ToastHost } from '../ui/toast'
import { OfflineStrip } from './OfflineStrip'
import { RootNav } from './RootNav'
import { SlidingSheet } from './SlidingSheet'
import { startUp } from './startUp'

const Onboarding = lazyScreen(() => import('../account/onboarding/Onboarding'), 'Onboarding')
const PairedSheet = lazyScreen(() => import('../dapp/walletConnect/PairedSheet'), 'PairedSheet')
const RecoveryRestore = lazyScreen(
  () => import('../account/recovery/RecoveryRestore'),
  'RecoveryRestore',
)

/**
 * A type only, which is erased at build time, so it does not load the push code.
 */
type Push = typeof import('./push/push')

/** Loads the push code after the first screen. If that fails, the next call tries again. */
function withPush(use: (push: Push) => Promise<void>) {
  // Errors of `use` end in the same catch as a failed import, so callers learn of neither.
  whenIdle()
    .then(() => import('./push/push'))
    .then(use)
    .catch(() => {})
}

function useStartUp(offerUpdate: (offer: UpdateInfo) => void) {
  const userId = useSession((session) => session.user?.id)
  const lang = useI18n((i18n) => i18n.lang) // The service writes notifications in this language.
  const isUndisturbed = useCanInterrupt()
  const mayAskForPush = userId !== undefined && isUndisturbed

  // Runs once per mount and keeps the `offerUpdate` of the first render, which suits a state
  // setter because it never changes. `startUp` is not awaited, so the calls after it do not wait
  // for its asynchronous work.
  useEffect(() => {
    void startUp()
    reloadOnSessionChange()
    withPush((push) => push.initPushTapHandler())
    void whenIdle()
      .then(checkForUpdate)
      .then((offer) => {
        if (offer?.hasUpdate) offerUpdate(offer)
      })
    startOta()
  }, [])

  // Registers again after a change of language, such as zh to en, and whenever interruptions
  // become possible again. When the condition turns false, nothing is unregistered here.
  useEffect(() => {
    if (mayAskForPush) withPush((push) => push.registerPushAsync())
  }, [mayAskForPush, lang])

  // Runs per account: going from user 1 to user 2 checks again for 2, while signing out only
  // returns.
  useEffect(() => {
    if (userId === undefined) return
    import('../wallet/records/interruptedPayment')
      .then(({ showInterruptedPayment }) => showInterruptedPayment(userId))
      .catch(() => {}) // The next start checks again.
  }, [userId])
}

/** Browsers report their safe areas only after the first render. This avoids waiting for them. */
const windowMetrics = initialWindowMetrics ?? {
  insets: { top: 0, right: 0, bottom: 0, left: 0 },
  frame: { x: 0, y: 0, ...Dimensions.get('window') },
}

export function AppNative() {
  const [update, setUpdate] = useState<UpdateInfo | null>(null)
  useStartUp(setUpdate)

  // Selects fields: the whole session would re-render the app whenever a balance changes.
  const session = useSessionOf('loading', 'user', 'showOnboarding', 'showRecovery', 'mpcWanted')
  const { loading, user, showOnboarding, showRecovery } = session
  // An offer stays in `update` while this is false, so the dialog is delayed, not lost.
  const isUndisturbed = useCanInterrupt()
  const lockKnown = useAppLock(({ hydrated }) => hydrated)
  const { closeOnboarding, closeRecovery } = useSession.getState()
  // Onboarding and recovery can need the key workers before there is a user: with `user` null and
  // `showOnboarding` true, this is already true.
  const needsKeys = user !== null || showOnboarding || showRecovery || session.mpcWanted

  // The sheets and hosts are outside `BehindLock`, so its opacity does not hide them, and they are
  // mounted even while the spinner shows. Later siblings are drawn over earlier ones, so their
  // order matters.
  return (
    <GestureRoot style={styles.fill}>
      <SafeAreaProvider initialMetrics={windowMetrics}>
        <StatusBar barStyle="dark-content" backgroundColor={color.bg} translucent={false} />
        <SafeAreaView edges={['top', 'bottom']} style={styles.screen}>
          {loading || !lockKnown ? (
            <Spinner />
          ) : (
            <BehindLock>
              <OfflineStrip />
              <ContentArea>
                <RootNav />
              </ContentArea>
            </BehindLock>
          )}
          <SlidingSheet
            open={showOnboarding}
            onClose={() => requestOnboardingClose(closeOnboarding)}
          >
            <Onboarding />
          </SlidingSheet>
          <MpcWorkerV2Host active={needsKeys} PairedSheet={PairedSheet} />
          <MpcWorkerPkHost active={needsKeys} />
          <SlidingSheet open={showRecovery} onClose={closeRecovery}>
            <RecoveryRestore />
          </SlidingSheet>
          <RecoveryCodeModal />
          <ToastHost />
          {update && isUndisturbed && (
            <UpdateDialog offer={update} onLater={() => setUpdate(null)} />
          )}
          <AlertHost />
          <PrivacyAndLock />
          <DeviceAuthHost />
        </SafeAreaView>
      </SafeAreaProvider>
    </GestureRoot>
  )
}

/** On Android the lock is a separate window, which appears a moment later than the app. */
function BehindLock({ children }: { children: ReactNode }) {
  // Hides by opacity instead of unmounting, so the navigator keeps its state while the app is not
  // visible.
  const opacity = useIsAppVisible() ? 1 : 0
  return <View style={[styles.fill, { opacity }]}>{children}</View>
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  screen: { flex: 1, backgroundColor: color.bg },
})
