/*
 * Shows the title and host of the room named in the link. It draws nothing while the answer is
 * loading, after a failure or when no room matches, so the surrounding page must make sense
 * without it.
 */
import { StyleSheet, View } from 'react-native'
import { Live } from '../../api/live'
import { fmtT, useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { Text } from '../../ui/Text'
import { color, ff, S } from '../../ui/theme'
import { answerOf, useLoad } from '../../ui/useLoad'

/** Introduces a room to people who open its link without an account. */
export function RoomGreeting() {
  const t = useT()
  const { code } = useParams('LiveRoom')
  const { load } = useLoad(code, () => Live.hall(code))
  // The answer is a list, so the right room has to be picked. The code from the link is put in
  // capitals first: ab12 finds AB12.
  const room = answerOf(load)?.rooms?.find((each) => each.code === code.toUpperCase())
  if (!room) return null
  return (
    <View style={styles.room} testID="room-greeting">
      <Text style={styles.title}>{room.title}</Text>
      {!!room.hostName && (
        <Text style={S.emptyText}>{fmtT(t('{name} 正在直播'), { name: room.hostName })}</Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  room: { alignItems: 'center', gap: 6, paddingTop: 40, paddingHorizontal: 24 },
  title: { fontFamily: ff.bold, fontSize: 20, textAlign: 'center', color: color.text },
})
