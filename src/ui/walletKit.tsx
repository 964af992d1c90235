/*
 * Supplies the styles and small building blocks shared by wallet screens: a card, a field label, a
 * row that opens a choice, and a gradient button. Colours come from `tc` and corner radii from
 * `TR`, so a change there reaches each of them. The components hold no state of their own; the
 * caller passes text, handlers and flags such as `loading`.
 */
import { LinearGradient } from 'expo-linear-gradient'
import type { ReactNode } from 'react'
import {
  ActivityIndicator,
  Keyboard,
  Pressable,
  type StyleProp,
  StyleSheet,
  type TextProps,
  View,
  type ViewProps,
  type ViewStyle,
} from 'react-native'
import { Icon, type IconName } from './Icon'
import { OneLine, Text } from './Text'
import { inRow } from './theme'
import { TR, tc } from './tradePalette'
import { useSingleTap } from './useSingleTap'

/** Colours of screens that move money. */
export const st = StyleSheet.create({
  screen: { flex: 1, backgroundColor: tc.pageBg },
  card: {
    backgroundColor: tc.card,
    borderRadius: TR.radius.card,
    padding: 16,
    borderWidth: 1,
    borderColor: tc.cardBorder,
    elevation: 1,
  },
  fieldLabel: { color: tc.sub, fontSize: 13, fontWeight: '600', marginBottom: 8 },
  select: {
    ...inRow,
    gap: 10,
    backgroundColor: tc.inputBg,
    borderRadius: TR.radius.sm + 2,
    paddingVertical: 13,
    paddingHorizontal: 14,
  },
  selectText: { flex: 1, color: tc.text, fontSize: 16, fontWeight: '600' },
  sectionLabel: {
    color: tc.sub,
    fontSize: 12,
    fontWeight: '700',
    letterSpacing: 0.6,
    textTransform: 'uppercase',
    marginBottom: 8,
    marginTop: 4,
  },
})

/**
 * Calls no other hook and returns module constants. The wrapping object is new on each call, so
 * list `tc` or `st` as a dependency, not the result itself.
 */
export const useWalletUI = () => ({ tc, st })

/**
 * The caller's style comes after `st.card` and therefore wins: `padding: 0` replaces the 16, while
 * the border and background stay.
 */
export const ZelvCard = ({ style, ...props }: ViewProps) => (
  <View {...props} style={[st.card, style]} />
)

export const FieldLabel = ({ style, ...props }: TextProps) => (
  <Text {...props} style={[st.fieldLabel, style]} />
)

type SelectProps = { left?: ReactNode; text: string; onPress: () => void; testID?: string }

/**
 * `press` collects `onPress` and `testID`, which go to Pressable unchanged. Unlike in
 * GradientButton, no tap wrapper is put around the handler.
 */
export function SelectRow({ left, text, ...press }: SelectProps) {
  return (
    <Pressable
      role="button"
      {...press}
      style={({ pressed }) => [st.select, pressed && { opacity: 0.8 }]}
    >
      {left}
      <Text numberOfLines={1} style={st.selectText}>
        {text}
      </Text>
      <Icon name="chevron-down" size={18} color={tc.faint} />
    </Pressable>
  )
}

/** "quiet" is for secondary buttons, "quietSell" for repeated red ones. */
export type ButtonTone = 'blue' | 'buy' | 'sell' | 'quiet' | 'quietSell'

type ButtonProps = {
  label: string
  /**
   * Without a handler, a tap still closes the keyboard.
   */
  onPress?: () => void
  disabled?: boolean
  loading?: boolean
  tone?: ButtonTone
  icon?: IconName
  /**
   * Set on the gradient, not on the touch area around it, which takes its height from the
   * gradient.
   */
  height?: number
  /**
   * Goes last on the touch area, so it can also override the dimmed opacity.
   */
  style?: StyleProp<ViewStyle>
  testID?: string
}

/** The main button of a screen, a sheet or a card. */
export function GradientButton({
  label,
  onPress,
  disabled = false,
  loading = false,
  tone = 'blue',
  icon,
  height = 54,
  style,
  testID,
}: ButtonProps) {
  // A gradient needs at least two colours, so the flat tones repeat one. `as const` keeps each
  // pair a tuple instead of an array of unknown length.
  const STYLES = {
    blue: { ground: [tc.btnBlue, tc.btnGrad[0]] as const, ink: tc.onBlue },
    buy: { ground: tc.buyGrad, ink: tc.onBlue },
    sell: { ground: tc.sellGrad, ink: tc.onBlue },
    quiet: { ground: [tc.quietBtn, tc.quietBtn] as const, ink: tc.chipText },
    quietSell: { ground: [tc.sellTint, tc.sellTint] as const, ink: tc.sellOnTint },
  }
  const { ground, ink } = STYLES[tone]
  // Loading blocks presses too, so callers needn't also pass `disabled` while they wait.
  const idle = disabled || loading
  // The keyboard is dismissed before the handler runs, so that it is already closing when the
  // handler opens a dialog or another screen.
  const press = useSingleTap(() => {
    Keyboard.dismiss()
    onPress?.()
  })

  // The idle opacity follows the pressed one and wins if both apply. A button 48 high keeps the
  // 17-point label; at 47 the label drops to 15. The spinner takes the place of icon and label,
  // but the fixed height keeps the button from jumping.
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-busy={loading}
      disabled={idle}
      onPress={press}
      testID={testID}
      style={({ pressed }) => [
        button.area,
        pressed && { opacity: 0.88 },
        idle && { opacity: 0.5 },
        style,
      ]}
    >
      <LinearGradient colors={ground} style={[button.inside, { height }]}>
        {loading ? (
          <ActivityIndicator color={ink} />
        ) : (
          <>
            {icon && <Icon name={icon} size={17} color={ink} />}
            <OneLine
              fit={0.75}
              style={[button.label, height < 48 && button.lowLabel, { color: ink }]}
            >
              {label}
            </OneLine>
          </>
        )}
      </LinearGradient>
    </Pressable>
  )
}

/**
 * `overflow` clips the gradient to the rounded corners, and `flexShrink` lets a long label give
 * way to the icon.
 */
const button = StyleSheet.create({
  area: { alignSelf: 'stretch', borderRadius: TR.radius.pill, overflow: 'hidden' },
  inside: { ...inRow, justifyContent: 'center', gap: 7, paddingHorizontal: 18 },
  label: { flexShrink: 1, fontSize: 17, fontWeight: '700', textAlign: 'center' },
  lowLabel: { fontSize: 15 },
})
