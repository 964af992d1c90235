/*
 * Catches errors thrown while the room's children render and shows their details with buttons to
 * retry or go back. React first calls `getDerivedStateFromError`, which switches to the panel, and
 * then `componentDidCatch`, which logs the error and adds the component stack. A null `error` in
 * the state means that nothing has failed.
 */
import { Component, type ErrorInfo, type ReactNode } from 'react'
import { ScrollView, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { color, ff, S } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'

type Props = { onBack: () => void; children: ReactNode }
type State = { error: unknown; componentStack: string | null }

/** Replaces a crashed room screen by an error message. The room itself continues. */
export class LiveErrorBoundary extends Component<Props, State> {
  override state: State = { error: null, componentStack: null }

  static getDerivedStateFromError(error: unknown): Partial<State> {
    // Code may throw null or undefined. Without the replacement, `render` would take that for no
    // error and render the failing children again.
    return { error: error ?? 'unknown' }
  }

  override componentDidCatch(error: unknown, { componentStack = null }: ErrorInfo) {
    // `Object` makes any thrown value safe to destructure. A thrown string has no `message`, so
    // the default prints the string itself.
    const { message = error, stack } = Object(error)
    console.warn('[live] render error:', message, stack, componentStack)
    this.setState({ componentStack })
  }

  override render() {
    const { error, componentStack } = this.state
    if (error === null) return this.props.children
    const { message = error, stack } = Object(error)
    const details = [message, stack, componentStack].filter(Boolean).join('\n\n')
    // Clearing the state mounts the children anew. If they throw again, the panel comes back.
    const retry = () => this.setState({ error: null, componentStack: null })
    return <ErrorPanel details={details} onRetry={retry} onBack={this.props.onBack} />
  }
}

function ErrorPanel(props: { details: string; onRetry: () => void; onBack: () => void }) {
  const t = useT()
  return (
    <View style={{ flex: 1, padding: 20, paddingTop: 64, gap: 12, backgroundColor: color.bg }}>
      <Text style={{ fontFamily: ff.display, fontSize: 20, color: color.text }}>
        {t('语音房出错了')}
      </Text>
      <Text style={S.muted}>{t('把下面红字截图发给开发即可定位修复(不会闪退)')}</Text>
      <ScrollView style={{ flex: 1, borderRadius: 12, backgroundColor: color.surface }}>
        <Text selectable style={{ padding: 12, fontSize: 12, color: color.redInk }}>
          {props.details}
        </Text>
      </ScrollView>
      <View style={{ flexDirection: 'row', gap: 12 }}>
        <View style={{ flex: 1 }}>
          <GradientButton label={t('重试')} onPress={props.onRetry} />
        </View>
        <View style={{ flex: 1 }}>
          <GradientButton label={t('返回')} onPress={props.onBack} />
        </View>
      </View>
    </View>
  )
}
