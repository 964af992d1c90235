import { createContext, useContext, useState, useSyncExternalStore } from 'react'
import { Keyboard, KeyboardAvoidingView, Platform, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { InFront } from './inFront'
import type { BelowAllElseType, KeyboardSpaceType } from './KeyboardSpace.types'

/** How far from the top of the phone the app or a modal begins. */
export const ColumnTop = createContext(0)

export const BelowAllElse: BelowAllElseType = ({ children }) => {
  const { top } = useSafeAreaInsets()
  const [below, setBelow] = useState(0)
  return (
    <ColumnTop.Provider value={top + below}>
      <View style={{ flex: 1 }} onLayout={({ nativeEvent }) => setBelow(nativeEvent.layout.y)}>
        {children}
      </View>
    </ColumnTop.Provider>
  )
}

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
  const above = useContext(ColumnTop)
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
