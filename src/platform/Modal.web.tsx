import { useContext, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { Modal as BrowserModal, View } from 'react-native'
import { ToastHost } from '../ui/toast'
import { useBackCloses } from './backGesture'
import { KeyboardAvoider } from './KeyboardAvoider'
import type { ModalProps } from './Modal.types'
import { useReducedMotion } from './reducedMotion'
import { ScreenFocus } from './screenFocus'
import { useScreenGuard } from './useScreenGuard'

/** Where the toolkit draws its modals. */
const MODAL_HEIGHT = 9999

export function Modal({ secret = false, style, children, ...props }: ModalProps) {
  const isOpen = useContext(ScreenFocus) && props.visible !== false
  const animationType = useReducedMotion() ? 'none' : props.animationType
  useScreenGuard(secret && isOpen)
  useBackCloses(isOpen ? props.onRequestClose : null, MODAL_HEIGHT)
  // Drawn only from its opening until it has slid away, so that what opens last lies on top.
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
      {/* The app's own toasts lie beneath this layer. */}
      <ToastHost />
      <LetGo isOpen={isOpen} />
    </BrowserModal>
  )
}

/**
 * The toolkit's modal calls the focus back as long as it is in sight. While it slides away it must
 * not: the tap on whatever lies behind it would be lost.
 */
function LetGo({ isOpen }: { isOpen: boolean }) {
  const mark = useRef<View>(null)

  useLayoutEffect(() => {
    const dialog = (mark.current as unknown as HTMLElement).closest('[aria-modal]')
    const layer = dialog?.parentElement?.parentElement
    if (layer) layer.inert = !isOpen
  }, [isOpen])

  // When it is gone, it hands the focus to what opened it, even if the user has gone on meanwhile.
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
