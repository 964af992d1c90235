import { type ReactNode, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { CountBadge } from './CountBadge'
import { Icon, type IconName } from './Icon'
import { Switch } from './Switch'
import { Heading, Text } from './Text'
import { Touch } from './Touch'
import { color, ff, inRow, S } from './theme'
import { useSingleTap } from './useSingleTap'

/** A card of rows with lines between them and a title above. */
export function Rows({ title, children }: { title?: string; children: ReactNode }) {
  return (
    <View style={{ marginBottom: 12 }}>
      {!!title && <Heading style={styles.groupTitle}>{title}</Heading>}
      <View style={styles.card}>
        <View style={styles.rows}>{children}</View>
      </View>
    </View>
  )
}

/** All texts are translated. */
type Props = {
  icon?: IconName
  title: string
  note?: string
  /** Highlights the note as a warning. */
  alarming?: boolean
  /** Highlights an urgent row. */
  urgent?: boolean
  /** Red and without a chevron, for rows with an action instead of a screen. */
  destructive?: boolean
  /** The current value, displayed beside the title. */
  value?: string
  /** Number of unread items. */
  count?: number
  busy?: boolean
  onPress?: () => void
  /** Displayed instead of the chevron. */
  end?: ReactNode
  /** Whether the content below the row is expanded. */
  open?: boolean
  testID?: string
}

/** A row of a menu or of the settings. */
export function Row(props: Props) {
  const { icon, title, note, alarming, urgent, destructive, value, count = 0 } = props
  const { busy, onPress, end, open, testID } = props
  const press = useSingleTap(onPress)
  const hasChevron = onPress && !destructive
  const content = (
    <>
      {icon && <Icon name={icon} size={18} color={color.muted} />}
      <View style={value === undefined ? { flex: 1 } : { flexShrink: 1, maxWidth: '65%' }}>
        <Text style={[styles.title, (urgent || destructive) && S.red]}>{title}</Text>
        {!!note && <Text style={[styles.note, alarming && S.red]}>{note}</Text>}
      </View>
      {value !== undefined && (
        <Text numberOfLines={3} style={styles.value}>
          {value}
        </Text>
      )}
      <CountBadge count={count} />
      {busy ? (
        <ActivityIndicator size={18} color={color.muted} />
      ) : (
        (end ?? (hasChevron && <Icon name="chevron-right" size={18} color={color.muted} />))
      )}
    </>
  )
  // A row without an action is plain text, not a disabled button.
  if (!onPress) {
    return (
      <View style={styles.row} testID={testID}>
        {content}
      </View>
    )
  }
  return (
    <Touch
      aria-expanded={open}
      disabled={busy}
      onPress={press}
      style={({ pressed }) => [styles.row, pressed && { opacity: 0.6 }]}
      testID={testID}
    >
      {content}
    </Touch>
  )
}

type SwitchProps = Pick<Props, 'title' | 'note' | 'testID'> & {
  value?: boolean
  disabled?: boolean
  onChange: (value: boolean) => void
}

export function SwitchRow({ value = false, disabled, onChange, testID, ...row }: SwitchProps) {
  return (
    <Row
      {...row}
      end={
        <Switch
          label={row.title}
          value={value}
          disabled={disabled}
          onValueChange={onChange}
          testID={testID}
        />
      }
    />
  )
}

/** A row with content that can be expanded. */
export function CollapsedRow({
  children,
  ...row
}: {
  title: string
  note?: string
  children: ReactNode
}) {
  const [open, setOpen] = useState(false)
  const chevron = <Icon name="chevron-down" size={18} color={color.muted} />
  return (
    <>
      <Row
        {...row}
        open={open}
        onPress={() => setOpen(!open)}
        end={<View style={open && { transform: 'rotate(180deg)' }}>{chevron}</View>}
      />
      {open && <View style={styles.unfolded}>{children}</View>}
    </>
  )
}

const styles = StyleSheet.create({
  groupTitle: { ...S.label, marginTop: 8, marginStart: 4 },
  card: { ...S.card, marginBottom: 0, paddingVertical: 0, overflow: 'hidden' },
  // Each row has a line above it. The first one is clipped by the card.
  rows: { marginTop: -1 },
  row: {
    ...inRow,
    gap: 12,
    minHeight: 50,
    paddingVertical: 12,
    borderTopWidth: 1,
    borderTopColor: color.border,
  },
  title: { fontFamily: ff.bodyMed, fontSize: 15, color: color.text },
  note: { fontSize: 13, lineHeight: 18, color: color.muted, marginTop: 2 },
  value: { flex: 1, fontSize: 14, textAlign: 'right', color: color.muted },
  unfolded: { gap: 12, paddingBottom: 14 },
})
