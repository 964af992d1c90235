/*
 * Lays out members as cells of a picture, a name and a role mark, five to a row. The buttons to
 * invite and remove use the same cell, so they line up with the people before them. Presses are
 * handed to the caller together with the member.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { GroupMember } from '../../../api/im'
import { useT } from '../../../i18n/i18n'
import { PersonAvatar } from '../../../ui/PersonAvatar'
import { OneLine, Text } from '../../../ui/Text'
import { Touch } from '../../../ui/Touch'
import { color } from '../../../ui/theme'
import { personName } from '../../people/people'
import { RolePill } from '../RolePill'

/**
 * Leaving out `onInvite` or `onRemove` removes that button, so the caller expresses permissions by
 * what it passes.
 */
type Props = {
  members: readonly GroupMember[]
  onPress: (member: GroupMember) => void
  onLongPress: (member: GroupMember) => void
  onInvite?: () => void
  onRemove?: () => void
}

/** A grid of members, followed by the buttons to invite and remove people. */
export function MemberGrid({ members, onPress, onLongPress, onInvite, onRemove }: Props) {
  const t = useT()
  return (
    <View style={styles.grid}>
      {members.map((member) => {
        // Falls back to the translated word for a user, so that a cell has a visible and an
        // accessible label even without a name.
        const name = personName(member) || t('用户')
        return (
          <Cell
            key={member.userId}
            label={name}
            onPress={() => onPress(member)}
            onLongPress={() => onLongPress(member)}
            pill={<RolePill member={member} showMuted />}
          >
            <PersonAvatar person={member} size={46} />
          </Cell>
        )
      })}
      {onInvite && (
        <Cell label={t('邀请')} onPress={onInvite}>
          <Text style={styles.sign}>+</Text>
        </Cell>
      )}
      {onRemove && (
        <Cell label={t('移除')} onPress={onRemove}>
          <Text style={[styles.sign, styles.red]}>−</Text>
        </Cell>
      )}
    </View>
  )
}

type CellProps = {
  label: string
  onPress: () => void
  onLongPress?: () => void
  pill?: ReactNode
  children: ReactNode
}

/**
 * The label serves as the text under the picture and as the accessible name of the whole cell.
 * Long names are held to one line.
 */
function Cell({ label, onPress, onLongPress, pill, children }: CellProps) {
  return (
    <Touch aria-label={label} onPress={onPress} onLongPress={onLongPress} style={styles.cell}>
      {children}
      <OneLine style={styles.name}>{label}</OneLine>
      {pill}
    </Touch>
  )
}

/**
 * Five cells of 20% fill a row exactly, so the space between them is padding inside the cell; a
 * column gap would push the fifth to the next row. With 14 members and both buttons, 16 cells take
 * four rows. The dashed circle matches the 46 wide avatars: its radius is half of that, and the
 * line height of 44 is 46 less two borders of 1, which centres the sign.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 14, paddingVertical: 14 },
  cell: { width: '20%', alignItems: 'center', gap: 4, paddingHorizontal: 2 },
  name: { maxWidth: '100%', fontSize: 11, color: color.sub },
  sign: {
    width: 46,
    height: 46,
    borderRadius: 23,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderColor: color.faint,
    textAlign: 'center',
    fontSize: 22,
    lineHeight: 44,
    color: color.muted,
  },
  red: { color: color.redInk, borderColor: color.red },
})
