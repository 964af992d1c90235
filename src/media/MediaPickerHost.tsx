import { useEffect, useState } from 'react'
import { lazyScreen } from '../navigation/lazyScreen'
import { navigationRef } from '../navigation/navigationRef'
import { Modal } from '../platform/Modal'
import { ScreenFrame } from '../ui/ScreenFrame'
import { _resolveMediaPicker, _subscribeMediaPicker, type PickRequest } from './pickFromLibrary'

const LimitedLibrary = lazyScreen(() => import('./LimitedLibrary'), 'LimitedLibrary')

/** Waits for requests under a limited grant and shows the sheet that serves them. */
export function MediaPickerHost() {
  const [request, setRequest] = useState<PickRequest | null>(null)
  const [number, setNumber] = useState(0)
  useEffect(
    () =>
      _subscribeMediaPicker((next) => {
        setRequest(next)
        setNumber((now) => now + 1)
      }),
    [],
  )
  // What a notification or a link opens does not lie below it.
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
      {/* Each request starts anew, also one that takes the place of another. */}
      {request && (
        <ScreenFrame key={number}>
          <LimitedLibrary request={request} />
        </ScreenFrame>
      )}
    </Modal>
  )
}
