import { useEffect, useState } from 'react'
import { lazyScreen } from '../navigation/lazyScreen'
import { navigationRef } from '../navigation/navigationRef'
import { Modal } from '../platform/Modal'
import { ScreenFrame } from '../ui/ScreenFrame'
import { _resolveMediaPicker, _subscribeMediaPicker, type PickRequest } from './pickFromLibrary'

const LimitedLibrary = lazyScreen(() => import('./LimitedLibrary'), 'LimitedLibrary')

/** Shows the photo picker for users who allow access to selected photos only. */
export function MediaPickerHost() {
  const [request, setRequest] = useState<PickRequest | null>(null)
  const [number, setNumber] = useState(0)
  useEffect(
    () =>
      _subscribeMediaPicker((next) => {
        setRequest(next)
        setNumber((current) => current + 1)
      }),
    [],
  )
  // The picker would cover a screen that a notification or a link opens.
  useEffect(
    () => navigationRef.addListener('state', () => _resolveMediaPicker({ status: 'canceled' })),
    [],
  )

  return (
    <Modal
      visible={request !== null}
      animationType="slide"
      onRequestClose={() => _resolveMediaPicker({ status: 'canceled' })}
    >
      {/* The key resets the state for each request, even if it replaces another one. */}
      {request && (
        <ScreenFrame key={number}>
          <LimitedLibrary request={request} />
        </ScreenFrame>
      )}
    </Modal>
  )
}
