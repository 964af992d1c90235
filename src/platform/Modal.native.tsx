import { createContext, type ReactNode, useContext, useEffect, useRef, useState } from 'react'
import { Platform, Modal as SystemModal, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { color } from '../ui/theme'
import { ToastHost } from '../ui/toast'
import { KeyboardAvoider, TopOffset } from './KeyboardAvoider'
import type { ModalProps } from './Modal.types'
import { useReducedMotion } from './reducedMotion'
import { ScreenFocus } from './screenFocus'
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

/** Longer than any modal takes to slide in or away. */
const SLIDE_MS = 600

export function Modal(props: ModalProps) {
  const { visible = true, secret = false, onRequestClose, style, children, ...looks } = props
  // On Android a modal is a window of its own, which takes over the guard only when it is made.
  const isGuarded = useScreenGuard(secret && visible)
  const isInFront = useContext(ScreenFocus)
  const isInSight = useIsAppVisible()
  const lessMotion = useReducedMotion()
  const isOpen = useRef(false)
  // What was open before the app was locked stays, with all that was typed: the lock lies above it.
  const wanted = visible && isInFront && (isGuarded || !secret) && (isInSight || isOpen.current)
  const { isTurn, attempt, onShow, onDismiss } = useTurn(wanted)
  isOpen.current = wanted && isTurn
  const [turnsInside] = useState(makeTurns)
  const content = <KeyboardAvoider style={[{ flex: 1 }, style]}>{children}</KeyboardAvoider>

  return (
    <SystemModal
      // An iPhone would else take the app below out of its window, in which the lock has to lie.
      presentationStyle="overFullScreen"
      {...looks}
      animationType={lessMotion ? 'none' : looks.animationType}
      key={attempt}
      visible={isOpen.current}
      statusBarTranslucent
      navigationBarTranslucent
      onShow={onShow}
      onDismiss={onDismiss}
      onRequestClose={onRequestClose}
    >
      <ModalTurns.Provider value={turnsInside}>
        {looks.presentationStyle === 'pageSheet' ? (
          <PageSheet>{content}</PageSheet>
        ) : (
          <TopOffset.Provider value={0}>{content}</TopOffset.Provider>
        )}
        {/* The app's own toasts lie beneath this layer. */}
        <ToastHost />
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

function useTurn(wanted: boolean) {
  const turns = useContext(ModalTurns)
  const [isTurn, setTurn] = useState(false)
  const [attempt, setAttempt] = useState(1)
  const onShow = useRef<() => void>(undefined)
  const leaveWhenGone = useRef<() => void>(undefined)

  useEffect(() => {
    if (!wanted) return
    let hadTurn = false
    const leave = turns.join(() => {
      hadTurn = true
      setTurn(true)
    })
    return () => {
      setTurn(false)
      if (!hadTurn) return leave()
      leaveWhenGone.current = leave
      setTimeout(leave, SLIDE_MS) // a modal that has been removed tells nobody when it is gone
    }
  }, [wanted, turns])

  // A picker of the system may still slide away. Then iOS forgets the modal and says nothing.
  useEffect(() => {
    if (!isTurn || Platform.OS !== 'ios') return
    let isSettled = false
    const again = () => isSettled || setAttempt(attempt + 1)
    const overdue = setTimeout(() => whenAppVisible(again), 2 * SLIDE_MS)
    onShow.current = () => {
      isSettled = true
      clearTimeout(overdue)
    }
    return onShow.current
  }, [isTurn, attempt])

  return {
    isTurn,
    attempt,
    onShow: () => onShow.current?.(),
    onDismiss: () => leaveWhenGone.current?.(),
  }
}
