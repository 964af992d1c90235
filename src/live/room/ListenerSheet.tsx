/*
 * Shows the room's members in two groups, those on the mic and those listening, and gives managers
 * buttons to invite or remove them. The seats and the listeners are separate lists in the store,
 * so `Members` merges them without showing anyone twice. It reloads the listeners on mount and
 * whenever the number of seated speakers changes.
 */
import { useEffect } from 'react'
import { StyleSheet } from 'react-native'
import type { LiveMember } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { Note } from '../../ui/Note'
import { PillButton } from '../../ui/PillButton'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { color, ff } from '../../ui/theme'
import { isManagerRole, isSpeakingRole } from '../store/records'
import { useLive } from '../useLive'
import { MemberRow } from './MemberRow'
import { useAskKick } from './useAskKick'
import { useAttempt } from './useAttempt'
import { useMyId } from './useMe'

/**
 * Indexed by a seat's role, so a new role needs an entry. These are source texts, translated when
 * shown.
 */
const ROLES = { host: '房主', cohost: '联合主持', speaker: '麦上', listener: '' }

/** Everybody in the room: first who sits on the mic, then who listens. */
export function ListenerSheet({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const t = useT()
  // The store's own count, not the number of rows below, so the two can differ while the listeners
  // load.
  const online = useLive((live) => live.online)
  const title = `${t('房间成员')} · ${online} ${t('在线')}`
  return (
    <Sheet visible={visible} onClose={onClose} title={title} scroll>
      <Members />
    </Sheet>
  )
}

function Members() {
  const t = useT()
  const myId = useMyId()
  const attempt = useAttempt()
  const askKick = useAskKick()
  // Without a selector, this subscribes to the whole store and renders on each change of it.
  const { seats, listeners, myRole, invite } = useLive()
  const seated = seats.filter(({ role }) => isSpeakingRole(role))
  // The listeners may still contain somebody who has since taken a seat. With 1 and 2 seated and 2
  // and 3 in the list, only 3 remains here.
  const listening = listeners.filter(({ userId }) => !seated.some((seat) => seat.userId === userId))
  const canManage = isManagerRole(myRole)
  // Whoever stood up listens again.
  useEffect(() => void useLive.getState().loadListeners(), [seated.length])
  // Shared by both groups. It goes through `askKick` and not `attempt`, unlike the invitation.
  const kickButton = (member: LiveMember) => (
    <PillButton destructive label={t('踢出')} onPress={() => askKick(member)} />
  )

  // Managers get no buttons on their own row, and a seated host has no kick button. The prefixes
  // "s" and "l" keep the keys of the two groups distinct.
  return (
    <>
      {seated.length > 0 && <Text style={styles.part}>{`${t('麦上')} · ${seated.length}`}</Text>}
      {seated.map((seat) => (
        <MemberRow key={`s${seat.userId}`} member={seat} note={t(ROLES[seat.role])}>
          {canManage && seat.role !== 'host' && seat.userId !== myId && kickButton(seat)}
        </MemberRow>
      ))}
      {listening.length > 0 && (
        <Text style={styles.part}>{`${t('听众')} · ${listening.length}`}</Text>
      )}
      {listening.map((listener) => (
        <MemberRow key={`l${listener.userId}`} member={listener}>
          {canManage && listener.userId !== myId && (
            <>
              <PillButton
                label={t('抱上麦')}
                onPress={() => void attempt(invite(listener.userId))}
              />
              {kickButton(listener)}
            </>
          )}
        </MemberRow>
      ))}
      {seated.length + listening.length === 0 && <Note text={t('暂无听众')} />}
    </>
  )
}

const styles = StyleSheet.create({
  part: {
    marginTop: 10,
    marginBottom: 2,
    fontFamily: ff.bodySemi,
    fontSize: 13,
    color: color.muted,
  },
})
