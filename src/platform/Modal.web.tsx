import { useContext, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { Modal as BrowserModal, View } from 'react-native'
import { ToastHost } from '../ui/toast'
import { useBackCloses } from './backGesture'
import { KeyboardAvoider } from './KeyboardAvoider'
import type { ModalProps } from './Modal.types'
import { useReducedMotion } from './reducedMotion'
import { ScreenFocus } from './screenFocus'
import { useScreenGuard } from './useScreenGuard'

/** The z-index of react-native-web's modals. */
const MODAL_HEIGHT = 9999

export function Modal({ secret = false, style, children, ...props }: ModalProps) {
  const isOpen = useContext(ScreenFocus) && props.visible !== false
  const animationType = useReducedMotion() ? 'none' : props.animationType
  useScreenGuard(secret && isOpen)
  useBackCloses(isOpen ? props.onRequestClose : null, MODAL_HEIGHT)
  // Mounted only while it is open, so that the modal that opened last is on top.
  const [isDrawn, setDrawn] = useState(isOpen)
  if (isOpen && !isDrawn) setDrawn(true)
  if (!isDrawn) return null
  return (
    <BrowserModal
      {...props}
      animationType={animationType}
      visible={isOpen}
      onDismiss={() => setDrawn(false)}
    >
      <KeyboardAvoider style={[{ flex: 1 }, style]}>{children}</KeyboardAvoider>
      {/* The modal covers the toasts of the app. */}
      <ToastHost />
      <ReleaseFocus isOpen={isOpen} />
    </BrowserModal>
  )
}

/**
 * react-native-web's modal keeps the focus inside while it is visible. A closing modal has to release it,
 * because taps on the screen behind would be lost.
 */
function ReleaseFocus({ isOpen }: { isOpen: boolean }) {
  const mark = useRef<View>(null)

  useLayoutEffect(() => {
    const dialog = (mark.current as unknown as HTMLElement).closest('[aria-modal]')
    const layer = dialog?.parentElement?.parentElement
    if (layer) layer.inert = !isOpen
  }, [isOpen])

  // After closing, it returns the focus to the button that opened it, even if the user has moved on.
  const focused = useRef<Element | null>(null)
  useLayoutEffect(
    () => () => {
      focused.current = document.activeElement
    },
    [],
  )
  useEffect(
    () => () => {
      const element = focused.current
      if (element instanceof HTMLElement && element !== document.body) element.focus()
    },
    [],
  )

  return <View ref={mark} style={{ position: 'absolute' }} />
}
