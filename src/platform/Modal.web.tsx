import { Modal as BrowserModal } from 'react-native'
import type { ModalProps } from './Modal.types'
import { useScreenGuard } from './useScreenGuard'

export function Modal({ secret = false, ...props }: ModalProps) {
  useScreenGuard(secret && props.visible !== false)
  return <BrowserModal {...props} />
}
