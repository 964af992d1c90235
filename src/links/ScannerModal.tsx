import { lazyScreen } from '../navigation/lazyScreen'
import { Modal } from '../platform/Modal'
import { ScreenFrame } from '../ui/ScreenFrame'
import type { ScannerProps } from './Scanner'

const Scanner = lazyScreen(() => import('./Scanner'), 'Scanner')

export function ScannerModal({ visible, ...props }: ScannerProps & { visible: boolean }) {
  return (
    <Modal visible={visible} animationType="slide" onRequestClose={props.onClose}>
      {/* Each showing is a scan of its own: the first code wins until the next. */}
      {visible && (
        <ScreenFrame onBack={props.onClose}>
          <Scanner {...props} />
        </ScreenFrame>
      )}
    </Modal>
  )
}
