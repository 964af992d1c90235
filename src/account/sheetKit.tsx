import type { ReactNode } from 'react'
import { ActivityIndicator, Keyboard, Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { KeyboardSpace } from '../platform/KeyboardSpace'
import { Text } from '../ui/Text'
import { S, theme } from '../ui/theme'
import { useSingleTap } from '../ui/useSingleTap'

type Action = { label: string; onPress: () => void; testID?: string }

/** The frame that the account sheets share: a title between two text buttons, over a scrolling column. */
export function AccountSheet(props: {
  title: string
  left?: Action
  right?: Action
  error?: string
  children: ReactNode
}) {
  const side = (action?: Action, end = false) => (
    <View style={[styles.side, end && { alignItems: 'flex-end' }]}>
      {action && (
        <Pressable onPress={action.onPress} hitSlop={10} accessibilityRole="button">
          <Text numberOfLines={1} style={styles.sideText}>
            {action.label}
          </Text>
        </Pressable>
      )}
    </View>
  )

  return (
    <KeyboardSpace style={S.screen}>
      <View style={styles.header}>
        {side(props.left)}
        <Text numberOfLines={2} style={[styles.title, props.title.length > 17 && styles.longTitle]}>
          {props.title}
        </Text>
        {side(props.right, true)}
      </View>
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

type ButtonProps = Action & { disabled?: boolean; busy?: boolean; quiet?: boolean }

export function PrimaryButton(props: ButtonProps) {
  const off = props.disabled || props.busy
  const press = useSingleTap(() => {
    Keyboard.dismiss()
    props.onPress()
  })
  return (
    <Pressable
      style={[S.btn, props.quiet && S.btnGhost, off && S.btnDisabled]}
      disabled={off}
      accessibilityRole="button"
      testID={props.testID}
      onPress={press}
    >
      {props.busy ? (
        <ActivityIndicator color={props.quiet ? theme.color.muted : '#fff'} size={18} />
      ) : (
        <Text style={[props.quiet ? S.btnGhostText : S.btnText, { textAlign: 'center' }]}>
          {props.label}
        </Text>
      )}
    </Pressable>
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
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    height: 56,
    paddingHorizontal: 16,
    borderBottomWidth: 1,
    borderBottomColor: theme.color.border,
    backgroundColor: theme.color.surface,
  },
  side: { minWidth: 72 },
  sideText: { fontFamily: theme.ff.bodyMed, fontSize: 15, color: theme.color.primary },
  title: {
    flex: 1,
    textAlign: 'center',
    fontFamily: theme.ff.bold,
    fontSize: 17,
    color: theme.color.text,
  },
  longTitle: { fontSize: 15, lineHeight: 19 },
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
