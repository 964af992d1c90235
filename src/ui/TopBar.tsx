/*
 * Lays out the header row of a tab: the title takes all the free width, which pushes the buttons
 * passed as children to the end of the row. The title is displayed as given, so callers translate
 * it first, while a button translates its own label.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '../i18n/i18n'
import { useScreenName } from '../platform/screenName'
import { Icon, type IconName } from './Icon'
import { Heading } from './Text'
import { Touch } from './Touch'
import { color, ff, inRow, square } from './theme'

/** The header of a tab with its name and some `TopBarButton`s. */
export function TopBar({ title, children }: { title: string; children: ReactNode }) {
  useScreenName(title)
  return (
    <View style={styles.bar}>
      <Heading style={styles.title}>{title}</Heading>
      {children}
    </View>
  )
}

type ButtonProps = {
  /** A source text. */
  label: string
  onPress: () => void
  icon?: IconName
  /** For toggle buttons. */
  isOn?: boolean
  testID?: string
  /** Replaces the icon or is displayed over it. */
  children?: ReactNode
}

/**
 * Without `isOn`, `aria-pressed` stays undefined and the button is a plain one; false makes it a
 * toggle that is off. Children come after the icon, so they paint over it where they overlap.
 */
export function TopBarButton({ label, onPress, icon, isOn, testID, children }: ButtonProps) {
  const t = useT()
  return (
    <Touch
      aria-label={t(label)}
      aria-pressed={isOn}
      testID={testID}
      onPress={onPress}
      style={styles.button}
    >
      {icon && <Icon name={icon} size={22} color={color.text} />}
      {children}
    </Touch>
  )
}

const styles = StyleSheet.create({
  bar: { ...inRow, height: 52, paddingStart: 16, paddingEnd: 8 },
  title: { flex: 1, fontFamily: ff.display, fontSize: 22, color: color.text },
  button: { ...square(44), marginHorizontal: -1 },
})
