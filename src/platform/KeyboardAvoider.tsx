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

// Browsers resize the page by themselves.
const isWeb = Platform.OS === 'web'

/** Distance from the top of the screen to the app or modal. */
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

/** Measures its distance from the top of the screen for the columns inside. */
export const ContentArea = isWeb ? Fragment : Below

function onKeyboard(onChange: () => void) {
  const events = ['keyboardDidShow', 'keyboardDidHide'] as const
  const listeners = events.map((event) => Keyboard.addListener(event, onChange))
  return () => {
    for (const listener of listeners) listener.remove()
  }
}

/** On Android, `KeyboardAvoidingView` keeps a padding as high as the system bars after the keyboard closes. */
const needsPadding = () => Platform.OS === 'ios' || Keyboard.isVisible()

function PhoneColumn(props: ViewProps) {
  // The keyboard's position is relative to the screen, the column's to its parent.
  const above = useContext(TopOffset)
  const isInFront = useContext(ScreenFocus)
  const isUp = useSyncExternalStore(onKeyboard, needsPadding)
  return (
    <KeyboardAvoidingView
      behavior="padding"
      keyboardVerticalOffset={above}
      enabled={isInFront && isUp}
      {...props}
    />
  )
}

/** Keyboard avoidance: keeps its content above the keyboard. Wraps every screen and every modal. */
export const KeyboardAvoider: ComponentType<ViewProps> = isWeb ? View : PhoneColumn
