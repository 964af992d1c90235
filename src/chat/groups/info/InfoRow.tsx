/*
 * Provides the building blocks of a settings list: a card with an optional heading, a row that
 * shows a value, a row with a switch, and a separate action. They hold no state of their own, so
 * values come in as props and changes go out through callbacks. Colours are read from the current
 * theme on render.
 */
import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../../i18n/i18n'
import { Icon } from '../../../ui/Icon'
import { Switch } from '../../../ui/Switch'
import { Text } from '../../../ui/Text'
import { type Palette, S, useTheme, useThemedStyles } from '../../../ui/theme'

/** A card of rows, with a heading where they need one. */
export function InfoCard({ heading, children }: { heading?: string; children: ReactNode }) {
  // `heading` is rendered as it is given, unlike the labels of the rows, so the caller has to
  // translate it. An empty one leaves out the heading element.
  const styles = useThemedStyles(makeStyles)
  return (
    <View>
      {!!heading && (
        <Text role="heading" style={styles.heading}>
          {heading}
        </Text>
      )}
      <View style={styles.card}>{children}</View>
    </View>
  )
}

/**
 * Shared by the plain row and the action below, so a new field here reaches both.
 */
type RowProps = { label: string; value?: string; onPress?: () => void }

/** `label` is a source text. Without an action it only informs. */
export function InfoRow({ label, value, onPress }: RowProps) {
  // `onPress` alone decides whether the row is a button: without it the role, the press and the
  // chevron are all gone. A missing `value` still leaves its text element, whose `flex: 1` keeps
  // the chevron at the far end.
  const t = useT()
  const { color } = useTheme()
  const styles = useThemedStyles(makeStyles)
  return (
    <Pressable role={onPress && 'button'} disabled={!onPress} onPress={onPress} style={styles.row}>
      <Text style={styles.label}>{t(label)}</Text>
      <Text numberOfLines={3} style={styles.value}>
        {value}
      </Text>
      {onPress && <Icon name="chevron-right" size={16} color={color.faint} />}
    </Pressable>
  )
}

type SwitchProps = {
  /** Source texts. */
  label: string
  hint?: string
  /**
   * Undefined is shown as off.
   */
  value?: boolean
  /**
   * Receives the wanted state. The caller must pass it back as `value`, because the row doesn't
   * remember it.
   */
  onChange: (value: boolean) => void
}

/**
 * The translated label is used twice, as visible text and as the label of the switch itself, which
 * has no text of its own.
 */
export function SwitchRow({ label, hint, value = false, onChange }: SwitchProps) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={styles.row}>
      <View style={{ flex: 1, gap: 2 }}>
        <Text style={styles.label}>{t(label)}</Text>
        {!!hint && <Text style={styles.hint}>{t(hint)}</Text>}
      </View>
      <Switch label={t(label)} value={value} onValueChange={onChange} />
    </View>
  )
}

/** A last step, in the middle of its own card. */
export function ActionRow({ label, isRed, onPress }: RowProps & { isRed?: boolean }) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  return (
    <Pressable role="button" onPress={onPress} style={[styles.card, styles.action]}>
      <Text style={[styles.label, isRed && styles.red]}>{t(label)}</Text>
    </Pressable>
  )
}

/**
 * A function of the palette and not a fixed sheet, so that the styles can follow a change of
 * theme.
 */
const makeStyles = (color: Palette) =>
  StyleSheet.create({
    heading: { ...S.label, marginStart: 4 },
    card: { paddingHorizontal: 16, borderRadius: 14, backgroundColor: color.surface },
    row: {
      minHeight: 50,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 10,
      paddingVertical: 10,
    },
    label: { fontSize: 15, color: color.text },
    hint: { fontSize: 12, lineHeight: 16, color: color.muted },
    value: { flex: 1, fontSize: 14, textAlign: 'right', color: color.muted },
    action: { minHeight: 50, alignItems: 'center', justifyContent: 'center' },
    red: { color: color.red },
  })
