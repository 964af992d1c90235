import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import type { UserBrief } from '../../api/social'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { Text } from '../../ui/Text'
import { color, inRow, S } from '../../ui/theme'
import { personName } from '../groups/personName'

type Props = {
  person: Partial<UserBrief> & { userId: number }
  /** Stands in place of the handle. */
  note?: string
  /** Behind the name; a tap on it counts as one on the person. */
  mark?: ReactNode
  /** Without an action the person is only shown. */
  onPress?: () => void
  /** What can be done with the person, at the end of the row. */
  children?: ReactNode
}

export function PersonRow({ person, note, mark, onPress, children }: Props) {
  const { userId, handle, displayName } = person
  // Who has no name is called by the handle already.
  const second = note || (displayName && handle && `@${handle}`)

  return (
    <View style={styles.row}>
      <Pressable
        role={onPress && 'button'}
        disabled={!onPress}
        onPress={onPress}
        style={styles.person}
      >
        <PersonAvatar person={person} size={46} />
        <View style={{ flex: 1, gap: 2 }}>
          <Text numberOfLines={2} style={styles.name}>
            {personName(person) || `vx_${userId}`}
          </Text>
          {!!second && (
            <Text numberOfLines={1} style={S.hint}>
              {second}
            </Text>
          )}
        </View>
        {mark}
      </Pressable>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  // What would leave too little of a name stands below it.
  row: {
    ...inRow,
    flexWrap: 'wrap',
    justifyContent: 'flex-end',
    gap: 10,
    paddingHorizontal: 16,
    paddingVertical: 9,
  },
  person: { ...inRow, flexGrow: 1, flexShrink: 1, flexBasis: 180, gap: 12 },
  name: { fontSize: 15, fontWeight: '600', color: color.text },
})
