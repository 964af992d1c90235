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

/** A queue for modals over the same layer, because iOS shows only one of them at a time. */
function createQueue() {
  const oneAtATime = Platform.OS === 'ios'
  const waiting: (() => void)[] = []
  return {
    /** Calls `show` when the modals before it have closed. Returns the function to leave the queue. */
    join(show: () => void): () => void {
      waiting.push(show)
      if (!oneAtATime || waiting[0] === show) show()
      return () => {
        const index = waiting.indexOf(show)
        if (index < 0) return
        waiting.splice(index, 1)
        if (oneAtATime && index === 0) waiting[0]?.()
      }
    },
  }
}

/** The queue of modals over the app. Every modal has another queue for modals inside it. */
const ModalQueue = createContext(createQueue())

/** False inside a modal that is about to close. Modals inside it have to close first. */
const ParentOpen = createContext(true)

export function Modal(props: ModalProps) {
  const { visible = true, secret = false, onRequestClose, style, children, ...looks } = props
  const [isOpen, setOpen] = useState(false)
  // On Android a modal is a separate window. Its screen capture protection can't be changed later.
  const isGuarded = useScreenGuard(secret && (visible || isOpen))
  const isInFront = useContext(ScreenFocus)
  const isParentOpen = useContext(ParentOpen)
  const isInSight = useIsAppVisible()
  const lessMotion = useReducedMotion()
  // A modal that was open before the app was locked stays open below the lock, and keeps its input.
  const shouldOpen =
    visible && isInFront && isParentOpen && (isGuarded || !secret) && (isInSight || isOpen)
  const { attempt, onSlid } = useTransitions(shouldOpen, setOpen)
  const [innerQueue] = useState(createQueue)
  const content = <KeyboardAvoider style={[{ flex: 1 }, style]}>{children}</KeyboardAvoider>

  return (
    <SystemModal
      // With other styles, iOS removes the app's view below the modal, which contains the lock.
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
      <ModalQueue.Provider value={innerQueue}>
        <ParentOpen.Provider value={shouldOpen}>
          {looks.presentationStyle === 'pageSheet' ? (
            <PageSheet>{content}</PageSheet>
          ) : (
            <TopOffset.Provider value={0}>{content}</TopOffset.Provider>
          )}
          {/* The modal covers the toasts of the app. */}
          <ToastHost />
        </ParentOpen.Provider>
      </ModalQueue.Provider>
    </SystemModal>
  )
}

/** On iOS, the screen below stays visible above the sheet. On Android it fills the screen and needs insets. */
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

/** Opens and closes a modal when no other transition is running. */
function useTransitions(shouldOpen: boolean, setOpen: (isOpen: boolean) => void) {
  const queue = useContext(ModalQueue)
  const [attempt, setAttempt] = useState(1)
  const onEnd = useRef(() => {})

  useEffect(() => {
    if (!shouldOpen) return
    let isMounted = true
    let hasOpened = false

    const open = () =>
      runTransition((ended) => {
        if (!isMounted) return ended()
        hasOpened = true
        onEnd.current = ended
        setAttempt((last) => last + 1)
        setOpen(true)
      }, 2 * SLIDE_MS)
    const close = () =>
      runTransition((ended) => {
        onEnd.current = ended // Never called if the modal has been unmounted.
        setOpen(false)
      })

    const leaveQueue = queue.join(async () => {
      // While a picker is open, iOS silently ignores the modal. Only a new instance can be opened later.
      while (!(await open())) await new Promise<void>(whenAppVisible)
    })
    return () => {
      isMounted = false
      if (hasOpened) void close().then(leaveQueue)
      else leaveQueue()
    }
  }, [shouldOpen, queue, setOpen])

  return { attempt, onSlid: () => onEnd.current() }
}
