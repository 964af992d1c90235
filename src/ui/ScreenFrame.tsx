import { useIsFocused } from '@react-navigation/native'
import {
  Component,
  Fragment,
  type ReactElement,
  type ReactNode,
  useContext,
  useEffect,
  useRef,
  useState,
} from 'react'
import { ActivityIndicator, StyleSheet, View, type ViewStyle } from 'react-native'
import { translated, useI18n } from '../i18n/i18n'
import { MINUTE } from '../platform/durations'
import { KeyboardAvoider } from '../platform/KeyboardAvoider'
import { ScreenFocus } from '../platform/screenFocus'
import { useRestoreFocus } from '../platform/screenName'
import { reloadApp } from '../platform/updates'
import { Text } from './Text'
import { centred, color, S } from './theme'
import { GradientButton } from './walletKit'

const styles = StyleSheet.create({
  centred: { ...centred, flex: 1, padding: 24, gap: 16 },
})

/** Shorter loading times show no spinner. */
const SPINNER_DELAY_MS = 100

export function Spinner({ style }: { style?: ViewStyle }) {
  const [isLate, setLate] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), SPINNER_DELAY_MS)
    return () => clearTimeout(timer)
  }, [])
  return (
    <View style={[styles.centred, style, !isLate && { opacity: 0 }]}>
      <ActivityIndicator color={color.primary} />
    </View>
  )
}

type FrameProps = { children: ReactNode; onBack?: () => void }

/** An error boundary for a screen whose code can't be loaded or throws. */
export class ScreenFrame extends Component<FrameProps, { broken: boolean; needsReload: boolean }> {
  override state = { broken: false, needsReload: false }

  static getDerivedStateFromError(error: unknown) {
    return { broken: true, ...(Object(error).isGone && { needsReload: true }) }
  }

  override componentDidCatch(error: unknown) {
    // The service has a newer build. A page that has just been loaded has all its files.
    if (Object(error).isGone && performance.now() > MINUTE) void reloadApp()
  }

  tryAgain = () => {
    if (this.state.broken) this.setState({ broken: false })
  }

  override render() {
    const { broken, needsReload } = this.state
    if (!broken) return this.props.children
    const { onBack } = this.props
    return (
      <View style={[styles.centred, { backgroundColor: color.bg }]}>
        <Text style={S.emptyText}>{translated('这个页面没有打开,请检查网络后重试。')}</Text>
        <GradientButton
          label={translated('重试')}
          // The first attempt renders the screen again. If that fails, or files are missing, reload the app.
          onPress={() =>
            needsReload ? reloadApp() : this.setState({ broken: false, needsReload: true })
          }
        />
        {onBack && <GradientButton tone="quiet" label={translated('返回')} onPress={onBack} />}
      </View>
    )
  }
}

type LayoutProps = {
  children: ReactElement
  route: { name: string }
  navigation: {
    canGoBack(): boolean
    goBack(): void
    addListener(event: 'focus', listener: () => void): () => void
  }
}

/** Wraps every screen. The navigators call it as a function, so it must not use hooks. */
export const ScreenLayout = (props: LayoutProps) => <Layout {...props} />

function Layout({ children, route, navigation }: LayoutProps) {
  const frame = useRef<ScreenFrame>(null)
  // Tries again when the user returns to a screen that could not be loaded.
  useEffect(() => navigation.addListener('focus', () => frame.current?.tryAgain()), [navigation])
  const isFocused = useIsFocused()
  const isVisible = useContext(ScreenFocus) && isFocused
  // Keeps the keyboard focus out of hidden screens in browsers. Phones do this by themselves.
  const focusProps = { inert: !isFocused }
  useRestoreFocus(isFocused)
  // Memoised texts, such as dates, keep their old language, so hidden screens are mounted again.
  const lang = useI18n((i18n) => i18n.lang)
  const [language, setLanguage] = useState(lang)
  if (language !== lang && !isFocused && route.name !== 'Tabs') setLanguage(lang)
  // The tab bar must not move with the keyboard, so each tab has its own column instead.
  const Column = route.name === 'Tabs' ? View : KeyboardAvoider
  return (
    <ScreenFocus.Provider value={isVisible}>
      <Column style={{ flex: 1 }} {...focusProps} testID={`screen-${route.name}`}>
        <ScreenFrame ref={frame} onBack={navigation.canGoBack() ? navigation.goBack : undefined}>
          <Fragment key={language}>{children}</Fragment>
        </ScreenFrame>
      </Column>
    </ScreenFocus.Provider>
  )
}
