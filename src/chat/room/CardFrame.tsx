import type { ReactNode } from 'react'
import { type ColorValue, type GestureResponderEvent, StyleSheet, View } from 'react-native'
import { OneLine } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, inRow } from '../../ui/theme'

/** Common props of all cards. A long press opens the message menu. */
export type CardTaps = {
  onPress?: () => void
  onLongPress?: (event: GestureResponderEvent) => void
}

/** The colors of a card. Own cards are slightly darker than the bubbles. */
export function cardColors(isMine = false) {
  return isMine
    ? {
        back: '#0750C0',
        border: '#0750C0',
        text: color.onPrimary,
        muted: 'rgba(255,255,255,0.78)',
        divider: 'rgba(255,255,255,0.22)',
      }
    : {
        back: color.surface,
        border: color.border,
        text: color.text,
        muted: color.muted,
        divider: color.border,
      }
}

type Props = CardTaps & { width?: number; isMine?: boolean; children: ReactNode }

/** The frame of a shared token, person, room or group. */
export function CardFrame({ width = 232, isMine, onPress, onLongPress, children }: Props) {
  const { back, border } = cardColors(isMine)
  return (
    <Touch
      onPress={onPress}
      onLongPress={onLongPress}
      delayLongPress={300}
      style={({ pressed }) => [
        styles.frame,
        { width, backgroundColor: back, borderColor: border, opacity: pressed ? 0.9 : 1 },
      ]}
    >
      {children}
    </Touch>
  )
}

type HeadProps = {
  isMine?: boolean
  face: ReactNode
  title: string
  about?: string | null
  /** The style of the content below the title. */
  ink?: ColorValue
}

/** The picture and title of a card. */
export function CardHead({ isMine, face, title, about, ink }: HeadProps) {
  const { text, muted } = cardColors(isMine)
  return (
    <View style={styles.head}>
      {face}
      <View style={{ flex: 1 }}>
        <OneLine style={[styles.title, { color: text }]}>{title}</OneLine>
        {!!about && <OneLine style={[styles.about, { color: ink ?? muted }]}>{about}</OneLine>}
      </View>
    </View>
  )
}

type FootProps = { isMine?: boolean; glyph?: ReactNode; label: string; action?: ReactNode }

/** The type of a card, at its bottom. */
export function CardFoot({ isMine, glyph, label, action }: FootProps) {
  const { muted, divider } = cardColors(isMine)
  return (
    <View style={[styles.foot, { borderTopColor: divider }]}>
      {glyph}
      <OneLine style={[styles.footLabel, { color: muted }]}>{label}</OneLine>
      {action}
    </View>
  )
}

const styles = StyleSheet.create({
  frame: { maxWidth: '100%', borderRadius: 14, borderWidth: 1, overflow: 'hidden' },
  head: { ...inRow, gap: 10, padding: 12 },
  title: { fontSize: 15, fontWeight: '700' },
  about: { fontSize: 12, marginTop: 2 },
  foot: {
    ...inRow,
    gap: 5,
    marginHorizontal: 12,
    paddingVertical: 7,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  footLabel: { flex: 1, fontSize: 12 },
})
