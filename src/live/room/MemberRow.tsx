import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { LiveMember } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { OneLine, Text } from '../../ui/Text'
import { color, ff, inRow } from '../../ui/theme'
import { LiveAvatar } from '../ui/LiveAvatar'
import { seatName } from '../ui/names'
import { useMyId } from './useMe'

type Props = {
  member: LiveMember
  /** In a few words, such as a role. */
  note?: string
  /** What can be done about this member. */
  children?: ReactNode
}

/** Somebody in a list of the room's members. */
export function MemberRow({ member, note, children }: Props) {
  const t = useT()
  const myId = useMyId()
  return (
    <View style={styles.row}>
      <LiveAvatar userId={member.userId} uri={member.avatar} size={36} />
      <OneLine style={styles.name}>{seatName(member, myId, t)}</OneLine>
      {!!note && <Text style={styles.note}>{note}</Text>}
      {children && <View style={styles.deeds}>{children}</View>}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { ...inRow, flexWrap: 'wrap', columnGap: 10, rowGap: 4, minHeight: 52, paddingVertical: 6 },
  /** Beside a narrow name, what can be done stands below it. */
  deeds: { flexDirection: 'row', gap: 10, marginStart: 'auto' },
  name: {
    flexGrow: 1,
    flexShrink: 1,
    flexBasis: 100,
    fontFamily: ff.bodyMed,
    fontSize: 15,
    color: color.text,
  },
  note: {
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: 8,
    overflow: 'hidden',
    fontSize: 12,
    color: color.blueInk,
    backgroundColor: color.primaryTint,
  },
})
