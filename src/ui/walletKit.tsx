import { LinearGradient } from 'expo-linear-gradient'
import type { ReactNode } from 'react'
import {
  ActivityIndicator,
  Pressable,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native'
import { BackButton } from './BackButton'
import { Icon } from './Icon'
import { Text } from './Text'
import { TR, type TradePalette, useTradeColors } from './tradePalette'
import { useSingleTap } from './useSingleTap'

const makeStyles = (tc: TradePalette) =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: tc.pageBg },
    header: {
      height: 52,
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
      paddingHorizontal: 12,
    },
    headerSide: { width: 56, justifyContent: 'center' },
    backBtn: { width: 36, height: 36, alignItems: 'flex-start', justifyContent: 'center' },
    headerTitle: {
      flex: 1,
      textAlign: 'center',
      color: tc.text,
      fontSize: 18,
      fontWeight: '800',
    },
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
      flexDirection: 'row',
      alignItems: 'center',
      gap: 10,
      backgroundColor: tc.inputBg,
      borderRadius: TR.radius.sm + 2,
      paddingVertical: 13,
      paddingHorizontal: 14,
    },
    selectText: { flex: 1, color: tc.text, fontSize: 16, fontWeight: '600' },
    sectionLabel: {
      color: tc.faint,
      fontSize: 12,
      fontWeight: '700',
      letterSpacing: 0.6,
      textTransform: 'uppercase',
      marginBottom: 8,
      marginTop: 4,
    },
  })

const styleSets = new WeakMap<TradePalette, ReturnType<typeof makeStyles>>()

/** The colours and the style set of the screens that move money. */
export function useWalletUI() {
  const tc = useTradeColors()
  const st = styleSets.get(tc) ?? makeStyles(tc)
  styleSets.set(tc, st)
  return { tc, st }
}

/** Both sides keep their width when empty, so that the title stays centred. */
export function WalletHeader({
  title,
  onBack,
  right,
}: {
  title: string
  onBack?: () => void
  right?: ReactNode
}) {
  const { tc, st } = useWalletUI()
  return (
    <View style={st.header}>
      <View style={st.headerSide}>
        {onBack && <BackButton onPress={onBack} color={tc.text} style={st.backBtn} />}
      </View>
      <Text
        role="heading"
        numberOfLines={2}
        style={[st.headerTitle, title.length > 20 && { fontSize: 15 }]}
      >
        {title}
      </Text>
      <View style={[st.headerSide, { alignItems: 'flex-end' }]}>{right}</View>
    </View>
  )
}

export function ZelvCard({
  children,
  style,
}: {
  children?: ReactNode
  style?: StyleProp<ViewStyle>
}) {
  return <View style={[useWalletUI().st.card, style]}>{children}</View>
}

export function FieldLabel({
  children,
  style,
}: {
  children?: ReactNode
  style?: StyleProp<TextStyle>
}) {
  return <Text style={[useWalletUI().st.fieldLabel, style]}>{children}</Text>
}

export function SelectRow({
  left,
  text,
  onPress,
  testID,
}: {
  left?: ReactNode
  text: string
  onPress: () => void
  testID?: string
}) {
  const { tc, st } = useWalletUI()
  return (
    <Pressable
      role="button"
      onPress={onPress}
      testID={testID}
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

export type ButtonTone = 'blue' | 'buy' | 'sell'

export function GradientButton({
  label,
  onPress,
  disabled = false,
  loading = false,
  tone = 'blue',
  style,
  height = 54,
}: {
  label: string
  onPress?: () => void
  disabled?: boolean
  loading?: boolean
  tone?: ButtonTone
  style?: StyleProp<ViewStyle>
  height?: number
}) {
  const tc = useTradeColors()
  const colors = tone === 'buy' ? tc.buyGrad : tone === 'sell' ? tc.sellGrad : tc.btnGrad
  const idle = disabled || loading
  const press = useSingleTap(onPress)

  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-busy={loading}
      disabled={idle}
      onPress={press}
      style={({ pressed }) => [
        button.area,
        pressed && { opacity: 0.88 },
        idle && { opacity: 0.5 },
        style,
      ]}
    >
      <LinearGradient colors={colors} style={[button.inside, { height }]}>
        {loading ? (
          <ActivityIndicator color={tc.onBlue} />
        ) : (
          <Text
            numberOfLines={1}
            adjustsFontSizeToFit
            minimumFontScale={0.75}
            style={[button.label, { color: tc.onBlue }]}
          >
            {label}
          </Text>
        )}
      </LinearGradient>
    </Pressable>
  )
}

const button = StyleSheet.create({
  area: { borderRadius: TR.radius.pill, overflow: 'hidden' },
  inside: { alignItems: 'center', justifyContent: 'center', paddingHorizontal: 18 },
  label: { fontSize: 17, fontWeight: '800', textAlign: 'center' },
})
