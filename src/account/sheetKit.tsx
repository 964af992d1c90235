import type { ReactNode } from 'react'
import { Pressable, ScrollView, StyleSheet } from 'react-native'
import { KeyboardSpace } from '../platform/KeyboardSpace'
import { WalletHeader } from '../ui/headers'
import { Text } from '../ui/Text'
import { S, theme } from '../ui/theme'
import { useSingleTap } from '../ui/useSingleTap'

type Action = { label: string; onPress: () => void; testID?: string }

/** The frame that the account sheets share: the way out and a title, over a scrolling column. */
export function AccountSheet(props: {
  title: string
  /** "Close" or "Cancel"; without a word there is an arrow. */
  leaveText?: string
  onLeave: () => void
  error?: string
  children: ReactNode
}) {
  return (
    <KeyboardSpace style={S.screen}>
      <WalletHeader title={props.title} onBack={props.onLeave} backText={props.leaveText} />
      <ScrollView
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        contentContainerStyle={styles.body}
      >
        {props.children}
        {!!props.error && (
          <Text style={styles.error} accessibilityLiveRegion="polite">
            {props.error}
          </Text>
        )}
      </ScrollView>
    </KeyboardSpace>
  )
}

export function LinkButton({ label, onPress, disabled }: Action & { disabled?: boolean }) {
  const press = useSingleTap(onPress)
  return (
    <Pressable
      onPress={press}
      disabled={disabled}
      hitSlop={6}
      accessibilityRole="button"
      style={styles.link}
    >
      <Text style={[styles.linkText, disabled && { color: theme.color.muted }]}>{label}</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  body: { padding: 16, paddingBottom: 40 },
  error: { textAlign: 'center', color: theme.color.red, fontSize: 14, marginTop: 4 },
  link: { alignSelf: 'center', paddingVertical: 10, marginTop: 4 },
  linkText: {
    fontFamily: theme.ff.bodySemi,
    fontSize: 14,
    color: theme.color.primary,
    textAlign: 'center',
  },
})

/** Texts of the cards on these sheets. */
export const cardText = StyleSheet.create({
  title: { fontFamily: theme.ff.bold, fontSize: 20, color: theme.color.text, marginBottom: 6 },
  hint: { fontSize: 14, lineHeight: 21, color: theme.color.muted, marginBottom: 14 },
  small: { fontSize: 13, lineHeight: 19, color: theme.color.muted, marginTop: 12 },
  wrong: { fontSize: 13, color: theme.color.red, marginTop: 6 },
})
