import { Modal as BrowserModal } from 'react-native'
import { ToastHost } from '../ui/toast'
import type { ModalProps } from './Modal.types'
import { useScreenGuard } from './useScreenGuard'

export function Modal({ secret = false, children, ...props }: ModalProps) {
  useScreenGuard(secret && props.visible !== false)
  return (
    <BrowserModal {...props}>
      {children}
      {/* The app's own toasts lie beneath this layer. */}
      <ToastHost />
    </BrowserModal>
  )
}
