import { createContext, useContext, useSyncExternalStore } from 'react'
import { Keyboard, KeyboardAvoidingView, Platform } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { InFront } from './inFront'
import type { KeyboardSpaceType } from './KeyboardSpace.types'

/** How far from the top of the phone a modal begins. The app itself begins below the notch. */
export const ModalTop = createContext<number | null>(null)

function onKeyboard(tell: () => void) {
  const events = ['keyboardDidShow', 'keyboardDidHide'] as const
  const listeners = events.map((event) => Keyboard.addListener(event, tell))
  return () => {
    for (const listener of listeners) listener.remove()
  }
}

/** A closed keyboard still takes room from the toolkit's column on Android: as much as the system's bars. */
const takesRoom = () => Platform.OS === 'ios' || Keyboard.isVisible()

export const KeyboardSpace: KeyboardSpaceType = (props) => {
  // The keyboard's edge counts from the top of the phone, the column's from what it stands in.
  const { top } = useSafeAreaInsets()
  const above = useContext(ModalTop) ?? top
  const isInFront = useContext(InFront)
  const isUp = useSyncExternalStore(onKeyboard, takesRoom)
  return (
    <KeyboardAvoidingView
      behavior="padding"
      keyboardVerticalOffset={above}
      enabled={isInFront && isUp}
      {...props}
    />
  )
}
