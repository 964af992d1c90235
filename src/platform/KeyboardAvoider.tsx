import {
  type ComponentType,
  createContext,
  Fragment,
  type ReactNode,
  useContext,
  useState,
  useSyncExternalStore,
} from 'react'
import { Keyboard, KeyboardAvoidingView, Platform, View, type ViewProps } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { ScreenFocus } from './screenFocus'

// Browsers make room by themselves.
const isWeb = Platform.OS === 'web'

/** How far from the top of the phone the app or a modal begins. */
export const TopOffset = createContext(0)

function Below({ children }: { children: ReactNode }) {
  const { top } = useSafeAreaInsets()
  const [below, setBelow] = useState(0)
  return (
    <TopOffset.Provider value={top + below}>
      <View style={{ flex: 1 }} onLayout={({ nativeEvent }) => setBelow(nativeEvent.layout.y)}>
        {children}
      </View>
    </TopOffset.Provider>
  )
}

/** Takes the rest of the app below whatever stands at its top, and tells the columns inside of it. */
export const ContentArea = isWeb ? Fragment : Below

function onKeyboard(tell: () => void) {
  const events = ['keyboardDidShow', 'keyboardDidHide'] as const
  const listeners = events.map((event) => Keyboard.addListener(event, tell))
  return () => {
    for (const listener of listeners) listener.remove()
  }
}

/** A closed keyboard still takes room from the toolkit's column on Android: as much as the system's bars. */
const takesRoom = () => Platform.OS === 'ios' || Keyboard.isVisible()

function PhoneColumn(props: ViewProps) {
  // The keyboard's edge counts from the top of the phone, the column's from what it stands in.
  const above = useContext(TopOffset)
  const isInFront = useContext(ScreenFocus)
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

/** A column whose foot rises above the keyboard. Every screen and every modal stands in one. */
export const KeyboardAvoider: ComponentType<ViewProps> = isWeb ? View : PhoneColumn
