import { createContext, useContext } from 'react'
import { KeyboardAvoidingView } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { KeyboardSpaceType } from './KeyboardSpace.types'

/** How far from the top of the phone a modal begins. The app itself begins below the notch. */
export const ModalTop = createContext<number | null>(null)

export const KeyboardSpace: KeyboardSpaceType = (props) => {
  // The keyboard's edge counts from the top of the phone, the column's from what it stands in.
  const { top } = useSafeAreaInsets()
  const above = useContext(ModalTop) ?? top
  return <KeyboardAvoidingView behavior="padding" keyboardVerticalOffset={above} {...props} />
}
