import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { Im, type PersonRequest } from '../../../api/im'
import { useT } from '../../../i18n/i18n'
import { Alert } from '../../../platform/alert'
import { humanError } from '../../../ui/humanError'
import { PersonAvatar } from '../../../ui/PersonAvatar'
import { PillButton } from '../../../ui/PillButton'
import { Rows } from '../../../ui/rows'
import { Text } from '../../../ui/Text'
import { color, inRow, S } from '../../../ui/theme'
import { useBusy } from '../../../ui/useBusy'
import { personName } from '../personName'

type Props = { convId: number; onDecided: () => void }

/** Who waits to be let into the group; nothing while nobody does. */
export function JoinRequests({ convId, onDecided }: Props) {
  const t = useT()
  const [requests, setRequests] = useState<PersonRequest[]>([])
  const { run } = useBusy()

  const load = useCallback(async () => {
    const answer = await Im.joinRequests(convId).catch(() => null)
    // Without an answer, who waits stays in sight.
    if (answer) setRequests(answer.requests ?? [])
  }, [convId])

  useFocusEffect(useCallback(() => void load(), [load]))

  const decide = (userId: number, action: 'approve' | 'reject') =>
    run(async () => {
      try {
        await Im.decideRequest(convId, userId, action)
        onDecided()
      } catch (error) {
        // Another admin may have been faster: the list tells.
        Alert.alert(t('操作失败'), humanError(error))
      }
      await load()
    })

  if (requests.length === 0) return null
  return (
    <Rows title={`${t('加群申请')} · ${requests.length}`}>
      {requests.map((request) => (
        <Request key={request.userId} request={request} onDecide={decide} />
      ))}
    </Rows>
  )
}

type RequestProps = {
  request: PersonRequest
  onDecide: (userId: number, action: 'approve' | 'reject') => void
}

function Request({ request, onDecide }: RequestProps) {
  const t = useT()
  const { userId, note } = request
  const name = personName(request)
  return (
    <View style={styles.row}>
      <PersonAvatar person={request} size={38} />
      <View style={styles.words}>
        <Text numberOfLines={1} style={styles.name}>
          {name}
        </Text>
        {!!note && (
          <Text numberOfLines={3} style={S.small}>
            {note}
          </Text>
        )}
      </View>
      <View style={styles.answers}>
        <PillButton quiet label={t('拒绝')} onPress={() => onDecide(userId, 'reject')} />
        <PillButton label={t('通过')} onPress={() => onDecide(userId, 'approve')} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { ...inRow, flexWrap: 'wrap', gap: 10, paddingVertical: 10 },
  // On small phones the answers stand below: nobody is let in by two letters of a name.
  words: { flexGrow: 1, flexShrink: 1, flexBasis: 100 },
  answers: { flexDirection: 'row', gap: 10, marginStart: 'auto' },
  name: { fontSize: 15, fontWeight: '600', color: color.text },
})
