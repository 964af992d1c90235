import type { ReactNode } from 'react'
import { ActivityIndicator, ScrollView, StyleSheet, type TextStyle, View } from 'react-native'
import { useT } from '../i18n/i18n'
import { ErrorText } from '../ui/ErrorText'
import { WalletHeader } from '../ui/headers'
import { Text } from '../ui/Text'
import { besideKeyboard } from '../ui/TextInput'
import { color, ff, S } from '../ui/theme'
import { GradientButton } from '../ui/walletKit'

/** Layout of the account sheets: a header with a close button above a scrolling column. */
export function AccountSheet(props: {
  title: string
  /** "Close" or "Cancel". If absent, the header shows an arrow. */
  leaveText?: string
  onLeave: () => void
  error?: string
  children: ReactNode
}) {
  return (
    <View style={S.screen}>
      <WalletHeader title={props.title} onBack={props.onLeave} backText={props.leaveText} />
      <ScrollView {...besideKeyboard} contentContainerStyle={styles.body}>
        {props.children}
        <ErrorText text={props.error} style={styles.error} />
      </ScrollView>
    </View>
  )
}

/** A spinner with a text. */
export const Working = ({ text }: { text: string }) => (
  <View style={styles.working}>
    <ActivityIndicator size="large" color={color.primary} />
    <Text style={S.emptyText}>{text}</Text>
  </View>
)

type ResultProps = {
  title: string
  /** Colour of the title, such as green or red. */
  tone?: TextStyle
  text: string
  /** Label of the button. Default: "Retry". */
  action?: string
  onPress: () => void
  testID?: string
}

/** Shows the outcome of an action, and a button for the next step. All texts are already translated. */
export function ResultCard({ title, tone, text, action, onPress, testID }: ResultProps) {
  const t = useT()
  return (
    <View style={S.card}>
      <Text style={[cardText.title, tone]}>{title}</Text>
      <Text style={cardText.hint}>{text}</Text>
      <GradientButton label={action ?? t('重试')} onPress={onPress} testID={testID} />
    </View>
  )
}

const styles = StyleSheet.create({
  working: { alignItems: 'center', gap: 20, paddingVertical: 28 },
  body: { padding: 16, paddingBottom: 40 },
  error: { textAlign: 'center', color: color.redInk, fontSize: 14, marginTop: 4 },
})

/** Text styles for the cards on these sheets. */
export const cardText = StyleSheet.create({
  title: { fontFamily: ff.bold, fontSize: 18, color: color.text, marginBottom: 6 },
  hint: { fontSize: 14, lineHeight: 21, color: color.muted, marginBottom: 14 },
  small: { fontSize: 13, lineHeight: 19, color: color.muted, marginTop: 12 },
  wrong: { fontSize: 13, color: color.redInk, marginTop: 6 },
  /** The verification code of a device link looks the same on both phones. */
  linkCode: {
    fontFamily: ff.monoBold,
    fontSize: 26,
    letterSpacing: 4,
    marginVertical: 14,
    textAlign: 'center',
    color: color.text,
  },
})
