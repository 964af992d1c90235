import type { ReactNode } from 'react'
import { StyleSheet, View, type ViewStyle } from 'react-native'
import type { UserBrief } from '../../api/social'
import { ItemRow } from '../../ui/ItemRow'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { inRow } from '../../ui/theme'
import { personName } from './people'

type Props = {
  person: Partial<UserBrief> & { userId: number }
  /** Replaces the handle. */
  note?: string
  /** Shown after the name. A tap on it opens the person. */
  mark?: ReactNode
  /** Without it the row can't be tapped. */
  onPress?: () => void
  /** Buttons at the end of the row. */
  children?: ReactNode
  style?: ViewStyle
}

export function PersonRow({ person, note, mark, onPress, children, style }: Props) {
  const { userId, handle, displayName } = person
  return (
    <View style={[styles.row, style]}>
      <ItemRow
        role={onPress && 'button'}
        face={<PersonAvatar person={person} size={46} />}
        title={personName(person) || `vx_${userId}`}
        // Without a name, the handle is already the title.
        about={note || (displayName && handle ? `@${handle}` : undefined)}
        lines={note ? 3 : 1}
        onPress={onPress}
        style={styles.person}
      >
        {mark}
      </ItemRow>
      {!!children && <View style={styles.deeds}>{children}</View>}
    </View>
  )
}

const styles = StyleSheet.create({
  // Buttons wrap below the name if it would become unreadable.
  row: {
    ...inRow,
    flexWrap: 'wrap',
    justifyContent: 'flex-end',
    gap: 10,
    paddingHorizontal: 16,
    paddingVertical: 9,
  },
  person: { flexGrow: 1, flexShrink: 1, flexBasis: 180 },
  deeds: { ...inRow, gap: 8 },
})
