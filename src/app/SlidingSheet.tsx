import { type ReactElement, useState } from 'react'
import { Modal } from '../platform/Modal'
import { ScreenFrame } from '../ui/ScreenFrame'

type Props = { open: boolean; onClose: () => void; children: ReactElement }

/**
 * A full-screen sheet that blocks screenshots, because its content shows or accepts secrets. The content
 * is reset at each opening, not at closing: it stays visible until the sheet has slid away.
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
