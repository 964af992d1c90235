import { createContext, type ReactNode, useContext, useEffect, useRef, useState } from 'react'
import { Platform, Modal as SystemModal, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { color } from '../ui/theme'
import { ToastHost } from '../ui/toast'
import { KeyboardAvoider, TopOffset } from './KeyboardAvoider'
import type { ModalProps } from './Modal.types'
import { useReducedMotion } from './reducedMotion'
import { ScreenFocus } from './screenFocus'
import { runTransition, SLIDE_MS } from './transitions'
import { useIsAppVisible, whenAppVisible } from './useAppLock'
import { useScreenGuard } from './useScreenGuard'

/** iPhones show one modal at a time over the same layer: the others wait in line. */
function makeTurns() {
  const oneAtATime = Platform.OS === 'ios'
  const line: (() => void)[] = []
  return {
    /** Calls `show` when its turn has come. Answers how to leave the line. */
    join(show: () => void): () => void {
      line.push(show)
      if (!oneAtATime || line[0] === show) show()
      return () => {
        const place = line.indexOf(show)
        if (place < 0) return
        line.splice(place, 1)
        if (oneAtATime && place === 0) line[0]?.()
      }
    },
  }
}

/** The line over the app itself; every modal opens a new one for those inside it. */
const ModalTurns = createContext(makeTurns())

/** False in a modal that is about to close: those inside it close first. */
const ParentOpen = createContext(true)

export function Modal(props: ModalProps) {
  const { visible = true, secret = false, onRequestClose, style, children, ...looks } = props
  const [isOpen, setOpen] = useState(false)
  // On Android a modal is a window of its own, which takes over the guard only when it is made.
  const isGuarded = useScreenGuard(secret && (visible || isOpen))
  const isInFront = useContext(ScreenFocus)
  const isParentOpen = useContext(ParentOpen)
  const isInSight = useIsAppVisible()
  const lessMotion = useReducedMotion()
  // What was open before the app was locked stays, with all that was typed: the lock lies above it.
  const wanted =
    visible && isInFront && isParentOpen && (isGuarded || !secret) && (isInSight || isOpen)
  const { attempt, onSlid } = useTransitions(wanted, setOpen)
  const [turnsInside] = useState(makeTurns)
  const content = <KeyboardAvoider style={[{ flex: 1 }, style]}>{children}</KeyboardAvoider>

  return (
    <SystemModal
      // An iPhone would else take the app below out of its window, in which the lock has to lie.
      presentationStyle="overFullScreen"
      {...looks}
      animationType={lessMotion ? 'none' : looks.animationType}
      key={attempt}
      visible={isOpen}
      statusBarTranslucent
      navigationBarTranslucent
      onShow={onSlid}
      onDismiss={onSlid}
      onRequestClose={onRequestClose}
    >
      <ModalTurns.Provider value={turnsInside}>
        <ParentOpen.Provider value={wanted}>
          {looks.presentationStyle === 'pageSheet' ? (
            <PageSheet>{content}</PageSheet>
          ) : (
            <TopOffset.Provider value={0}>{content}</TopOffset.Provider>
          )}
          {/* The app's own toasts lie beneath this layer. */}
          <ToastHost />
        </ParentOpen.Provider>
      </ModalTurns.Provider>
    </SystemModal>
  )
}

/** iPhones leave a strip above a sheet; on Android it fills the phone, and keeps off the bars here. */
function PageSheet({ children }: { children: ReactNode }) {
  const insets = useSafeAreaInsets()
  const phone = useWindowDimensions()
  const [height, setHeight] = useState(phone.height)
  const isIos = Platform.OS === 'ios'

  return (
    <View
      style={{
        flex: 1,
        paddingTop: isIos ? 0 : insets.top,
        paddingBottom: insets.bottom,
        backgroundColor: color.bg,
      }}
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
    >
      <TopOffset.Provider value={isIos ? phone.height - height : insets.top}>
        {children}
      </TopOffset.Provider>
    </View>
  )
}

/** Opens and closes a modal when its turn has come. */
function useTransitions(wanted: boolean, setOpen: (isOpen: boolean) => void) {
  const turns = useContext(ModalTurns)
  const [attempt, setAttempt] = useState(1)
  const onEnd = useRef(() => {})

  useEffect(() => {
    if (!wanted) return
    let isWanted = true
    let hasOpened = false

    const open = () =>
      runTransition((ended) => {
        if (!isWanted) return ended()
        hasOpened = true
        onEnd.current = ended
        setAttempt((last) => last + 1)
        setOpen(true)
      }, 2 * SLIDE_MS)
    const close = () =>
      runTransition((ended) => {
        onEnd.current = ended // never called if the modal has been removed
        setOpen(false)
      })

    const leave = turns.join(async () => {
      // iOS drops a modal without a word while a picker is open. Only a new one can be tried again.
      while (!(await open())) await new Promise<void>(whenAppVisible)
    })
    return () => {
      isWanted = false
      if (hasOpened) void close().then(leave)
      else leave()
    }
  }, [wanted, turns, setOpen])

  return { attempt, onSlid: () => onEnd.current() }
}
