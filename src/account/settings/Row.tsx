import { Children, type ReactNode, useState } from 'react'
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'
import { useSingleTap } from '../../ui/useSingleTap'

/** A card of rows with a rule between them, under the title of its group. */
export function Rows({ title, children }: { title?: string; children: ReactNode }) {
  return (
    <>
      {!!title && <GroupTitle>{title}</GroupTitle>}
      <View style={[S.card, styles.rows]}>
        {Children.toArray(children).map((row, index) => (
          <View key={index} style={index > 0 && styles.rule}>
            {row}
          </View>
        ))}
      </View>
    </>
  )
}

function GroupTitle({ children }: { children: string }) {
  return (
    <Text role="heading" style={[S.label, styles.groupTitle]}>
      {children}
    </Text>
  )
}

type Props = {
  title: string
  note?: string
  /** The note tells of something that is missing. */
  alarming?: boolean
  /** What the row leads to should not wait. */
  urgent?: boolean
  /** Red, and without a chevron: the row does something instead of leading somewhere. */
  destructive?: boolean
  busy?: boolean
  onPress?: () => void
  /** Stands at the end in place of the chevron. */
  end?: ReactNode
  /** Whether what belongs to the row is shown below it. */
  open?: boolean
  testID?: string
}

export function Row(props: Props) {
  const { title, note, alarming, urgent, destructive, busy, onPress, end, open, testID } = props
  const press = useSingleTap(onPress)
  const leadsOn = onPress && !destructive
  return (
    <Pressable
      style={({ pressed }) => [styles.row, pressed && { opacity: 0.6 }]}
      disabled={!onPress || busy}
      accessibilityRole={onPress && 'button'}
      aria-expanded={open}
      onPress={press}
      testID={testID}
    >
      <View style={{ flex: 1 }}>
        <Text style={[styles.title, (urgent || destructive) && S.red]}>{title}</Text>
        {!!note && <Text style={[styles.note, alarming && S.red]}>{note}</Text>}
      </View>
      {busy ? (
        <ActivityIndicator size={18} color={theme.color.muted} />
      ) : (
        (end ?? (leadsOn && <Icon name="chevron-right" size={18} color={theme.color.muted} />))
      )}
    </Pressable>
  )
}

/** A row that keeps the rest of itself folded away until somebody wants to see it. */
export function FoldedRow({
  children,
  ...row
}: {
  title: string
  note?: string
  children: ReactNode
}) {
  const [open, setOpen] = useState(false)
  const chevron = <Icon name="chevron-down" size={18} color={theme.color.muted} />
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
  unfolded: { gap: 12, paddingBottom: 14 },
  groupTitle: { marginTop: 8, marginStart: 4 },
  rows: { paddingVertical: 4 },
  rule: { borderTopWidth: 1, borderTopColor: theme.color.border },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 50, paddingVertical: 12 },
  title: { fontFamily: theme.ff.bodySemi, fontSize: 15, color: theme.color.text },
  note: { fontSize: 13, lineHeight: 18, color: theme.color.muted, marginTop: 2 },
})
