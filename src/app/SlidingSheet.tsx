import { type ReactElement, useState } from 'react'
import { Modal } from '../platform/Modal'
import { ScreenFrame } from '../ui/ScreenFrame'

type Props = { open: boolean; onClose: () => void; children: ReactElement }

/**
 * Covers the app. Its content stays until it has slid away, and starts afresh at each opening. No
 * picture can be taken of it: what opens here takes and shows secrets.
 */
export function SlidingSheet({ open, onClose, children }: Props) {
  const [last, setLast] = useState({ open, openings: 0 })
  if (last.open !== open) setLast({ open, openings: last.openings + (open ? 1 : 0) })

  return (
    <Modal
      visible={open}
      animationType="slide"
      presentationStyle="pageSheet"
      secret
      onRequestClose={onClose}
    >
      <ScreenFrame key={last.openings} onBack={onClose}>
        {children}
      </ScreenFrame>
    </Modal>
  )
}
