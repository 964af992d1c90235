import { useNavigation } from '@react-navigation/native'
import { type ReactNode, useState } from 'react'
import {
  ActivityIndicator,
  type ColorValue,
  type LayoutChangeEvent,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import { useScreenName } from '../platform/screenName'
import { BackButton } from './BackButton'
import { Icon, type IconName } from './Icon'
import { OneLine } from './Text'
import { TileLabel } from './TileLabel'
import { Touch } from './Touch'
import { color, inRow, S, theme } from './theme'

type Props = {
  title: string
  /** One line under the title. */
  about?: string
  /** Displayed before the title. */
  logo?: ReactNode
  onTitle?: () => void
  onBack?: () => void
  /** "Close" or "Cancel" instead of the back arrow. */
  backText?: string
  /** A `HeaderIcon` or a `HeaderAction`. */
  right?: ReactNode
  /** A field instead of the visible title. Screen readers still announce the title. */
  children?: ReactNode
  /** Colour of the header's content on a dark background. */
  color?: ColorValue
}

/** The header of a screen: back button, centred title and a few buttons. */
export function WalletHeader({ onBack, backText, right, color, children, ...middle }: Props) {
  const [start, measureStart] = useMeasured()
  const [end, measureEnd] = useMeasured()
  return (
    <View style={styles.bar}>
      <View onLayout={measureStart} style={styles.start}>
        {onBack && backText && <HeaderAction label={backText} color={color} onPress={onBack} />}
        {onBack && !backText && <BackButton onPress={onBack} color={color} />}
      </View>
      {children ? (
        <View style={[{ flex: 1 }, !!right && { marginEnd: 10 }]}>
          <SpokenTitle title={middle.title} />
          {children}
        </View>
      ) : (
        <>
          <Balance width={end - start} />
          <Title {...middle} color={color} />
          <Balance width={start - end} />
        </>
      )}
      <View onLayout={measureEnd} style={[styles.end, !children && { minWidth: 36 }]}>
        {right}
      </View>
    </View>
  )
}

/** A header whose back button returns to the previous screen. */
export function SubHeader(props: Omit<Props, 'onBack'>) {
  const { goBack } = useNavigation()
  return <WalletHeader onBack={goBack} {...props} />
}

type ScreenProps = Omit<Props, 'onBack' | 'children'> & { style?: ViewStyle; children?: ReactNode }

/** A screen with this header. */
export const Screen = ({ style, children, ...header }: ScreenProps) => (
  <View style={[S.screen, style]}>
    <SubHeader {...header} />
    {children}
  </View>
)

/** Names a screen without a visible title for screen readers. */
export function SpokenTitle({ title }: { title: string }) {
  useScreenName(title)
  return <View accessible role="heading" aria-label={title} />
}

function useMeasured() {
  const [width, setWidth] = useState(0)
  return [width, (event: LayoutChangeEvent) => setWidth(event.nativeEvent.layout.width)] as const
}

/** A spacer that keeps the title centred beside unequal buttons. It shrinks first if the title is long. */
const Balance = ({ width }: { width: number }) =>
  width > 0 && <View style={{ width, flexShrink: 1e6 }} />

type TitleProps = Pick<Props, 'title' | 'about' | 'logo' | 'onTitle' | 'color'>

function Title({ title, about, logo, onTitle, color = theme.color.text }: TitleProps) {
  useScreenName(title)
  const content = (
    <>
      {logo}
      <View style={{ flexShrink: 1 }}>
        <OneLine role="heading" fit={0.65} style={[styles.title, { color }]}>
          {title}
        </OneLine>
        {!!about && <OneLine style={styles.about}>{about}</OneLine>}
      </View>
    </>
  )
  if (!onTitle) return <View style={styles.middle}>{content}</View>
  return (
    <Touch onPress={onTitle} style={styles.middle}>
      {content}
    </Touch>
  )
}

type ActionProps = {
  /** Translated, like every label here. */
  label: string
  onPress: () => void
  busy?: boolean
  disabled?: boolean
  color?: ColorValue
}

/** A text button in a header, such as "Save" or "Close". */
export function HeaderAction({
  label,
  onPress,
  busy = false,
  disabled = false,
  color = theme.color.blueInk,
}: ActionProps) {
  const isLong = label.includes(' ')
  return (
    <Touch
      aria-label={label}
      aria-busy={busy}
      disabled={busy || disabled}
      onPress={onPress}
      style={[styles.action, disabled && { opacity: 0.4 }]}
    >
      {busy ? (
        <ActivityIndicator size="small" color={color} />
      ) : (
        <TileLabel
          text={label}
          style={[styles.actionText, isLong && styles.longAction, { color }]}
        />
      )}
    </Touch>
  )
}

type IconProps = { icon: IconName; label: string; onPress: () => void; color?: ColorValue }

export function HeaderIcon({ icon, label, onPress, color }: IconProps) {
  return (
    <Touch aria-label={label} onPress={onPress} style={styles.icon}>
      <Icon name={icon} color={color} />
    </Touch>
  )
}

const styles = StyleSheet.create({
  bar: { ...inRow, height: 52, paddingHorizontal: 12 },
  start: { flexDirection: 'row', minWidth: 36 },
  end: { flexDirection: 'row', justifyContent: 'flex-end' },
  middle: {
    ...inRow,
    flexGrow: 1,
    flexShrink: 1,
    justifyContent: 'center',
    gap: 8,
    minHeight: 44,
    paddingHorizontal: 8,
  },
  title: { textAlign: 'center', fontSize: 18, fontWeight: '800' },
  about: { marginTop: 1, textAlign: 'center', fontSize: 12, color: color.muted },
  action: { minWidth: 36, maxWidth: 124, minHeight: 44, justifyContent: 'center' },
  actionText: { fontSize: 15, fontWeight: '700' },
  longAction: { maxWidth: 92, fontSize: 13, lineHeight: 16, textAlign: 'right' },
  // Extends into the margin of the screen.
  icon: {
    width: 44,
    height: 44,
    marginEnd: -8,
    paddingEnd: 8,
    alignItems: 'flex-end',
    justifyContent: 'center',
  },
})
