import { useEffect, useState } from 'react'
import { Modal } from 'react-native'
import { LimitedLibrary } from './LimitedLibrary'
import { _resolveMediaPicker, _subscribeMediaPicker, type PickRequest } from './pickFromLibrary'

/** Waits for requests under a limited grant and shows the sheet that serves them. */
export function MediaPickerHost() {
  const [request, setRequest] = useState<PickRequest | null>(null)
  useEffect(() => _subscribeMediaPicker(setRequest), [])

  return (
    <Modal
      visible={request !== null}
      animationType="slide"
      onRequestClose={() => _resolveMediaPicker({ status: 'canceled' })}
    >
      {request && <LimitedLibrary request={request} />}
    </Modal>
  )
}
