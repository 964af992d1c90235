/*
 * Shows the scanner in a sliding modal and loads its code lazily. The scanner is mounted only
 * while visible, so each opening starts with a fresh "handled" flag.
 */
import { lazyScreen } from '../navigation/lazyScreen'
import { Modal } from '../platform/Modal'
import { ScreenFrame } from '../ui/ScreenFrame'
import type { ScannerProps } from './Scanner'

const Scanner = lazyScreen(() => import('./Scanner'), 'Scanner')

export function ScannerModal({ visible, ...props }: ScannerProps & { visible: boolean }) {
  return (
    <Modal visible={visible} animationType="slide" onRequestClose={props.onClose}>
      {/* Mounted again for each scan, which ends with its first code. */}
      {visible && (
        <ScreenFrame onBack={props.onClose}>
          <Scanner {...props} />
        </ScreenFrame>
      )}
    </Modal>
  )
}
