/*
 * Shows people of the room in three sheets: the members, the raised hands and the removed users.
 * Each sheet reads its people from the useLive store, and its buttons call store actions through
 * attempt or ask through askKick. No list is edited here, so a row changes only once the store
 * does. HandsSheet and BannedSheet share MemberList, which takes the buttons as a function of the
 * member, while Members builds its own body because it has several sections.
 */
import { type ReactNode, useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import type { LiveMember } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { EmptyState } from '../../ui/EmptyState'
import { PillButton } from '../../ui/PillButton'
import { Sheet } from '../../ui/Sheet'
import { OneLine, Text } from '../../ui/Text'
import { color, ff, inRow } from '../../ui/theme'
import { isManagerRole, isSpeakingRole } from '../store/records'
import { LiveAvatar } from '../ui/LiveAvatar'
import { seatName } from '../ui/names'
import { useLive } from '../useLive'
import { useAskKick } from './useAskKick'
import { useAttempt } from './useAttempt'
import { useMyId } from './useMe'

/**
 * The parent owns the visibility. A sheet only reports through onClose that it wants to go.
 */
type SheetProps = { visible: boolean; onClose: () => void }

/**
 * The texts are keys for t(), translated when a row is drawn. A role that is added to the seats
 * needs an entry here, as the rows look it up directly.
 */
const ROLES = { host: '房主', cohost: '联合主持', speaker: '麦上', listener: '' }

/** All members of the room: first the speakers, then the listeners. */
export function ListenerSheet({ visible, onClose }: SheetProps) {
  const t = useT()
  const online = useLive((live) => live.online)
  // The number is the store's online count, not the number of rows below, so the two can differ
  // while the listeners are still loading.
  const title = `${t('房间成员')} · ${online} ${t('在线')}`
  return (
    <Sheet visible={visible} onClose={onClose} title={title} scroll>
      <Members />
    </Sheet>
  )
}

/**
 * The body of ListenerSheet. Its effect loads the listeners on mount and again when the number of
 * speakers changes. `void` discards the promise there, since React would take a returned value for
 * a cleanup function.
 */
function Members() {
  const t = useT()
  const myId = useMyId()
  const attempt = useAttempt()
  const askKick = useAskKick()
  // Without a selector this takes the whole store, so any change in it redraws the list.
  const { seats, listeners, awayCohosts, myRole, invite, revokeCohost } = useLive()
  const seated = seats.filter(({ role }) => isSpeakingRole(role))
  // Somebody can be in both lists, for example just after taking a seat. The seat wins: with
  // speaker 7 and listeners 7 and 9, only 9 is left here, and nobody is shown or counted twice.
  const listening = listeners.filter(({ userId }) => !seated.some((seat) => seat.userId === userId))
  // Managers get the buttons, but never for themselves, and the host can't be removed from a seat
  // row by anybody.
  const canManage = isManagerRole(myRole)
  // A speaker who leaves the mic becomes a listener.
  useEffect(() => void useLive.getState().loadListeners(), [seated.length])
  // Used for speakers and listeners alike. The press goes to askKick instead of straight to the
  // store.
  const kickButton = (member: LiveMember) => (
    <PillButton destructive label={t('踢出')} onPress={() => askKick(member)} />
  )

  // Each heading appears only with rows under it and counts the filtered list. The empty text
  // depends on speakers and listeners alone, so it can stand below a section of absent cohosts.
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
      {awayCohosts.length > 0 && (
        <Text style={styles.part}>{`${t('已离开的联合主持')} · ${awayCohosts.length}`}</Text>
      )}
      {awayCohosts.map((cohost) => (
        <MemberRow key={`a${cohost.userId}`} member={cohost}>
          <PillButton
            destructive
            label={t('取消联合主持')}
            onPress={() => void attempt(revokeCohost(cohost.userId))}
          />
        </MemberRow>
      ))}
      {seated.length + listening.length === 0 && <EmptyState text={t('暂无听众')} />}
    </>
  )
}

/** Listeners with a raised hand. */
export function HandsSheet(sheet: SheetProps) {
  const t = useT()
  const attempt = useAttempt()
  const hands = useLive((live) => live.hands)
  // Returns a press handler instead of acting at once, which is why the buttons can write
  // `decide(userId, 'reject')` in their props. The store is read when the button is pressed.
  const decide = (userId: number, decision: 'approve' | 'reject') => () =>
    void attempt(useLive.getState().decideHand(userId, decision))
  return (
    <MemberList {...sheet} title={t('举手申请')} members={hands} none={t('暂无申请')}>
      {({ userId }) => (
        <>
          <PillButton quiet label={t('拒绝')} onPress={decide(userId, 'reject')} />
          <PillButton label={t('同意')} onPress={decide(userId, 'approve')} />
        </>
      )}
    </MemberList>
  )
}

/** People removed from the room. Call the store's `loadBanned` before it opens. */
export function BannedSheet(sheet: SheetProps) {
  const t = useT()
  const attempt = useAttempt()
  const banned = useLive((live) => live.banned)
  // Only the action is taken from getState(), without subscribing. The list itself comes from the
  // selector above, which redraws the sheet after a change.
  const { unban } = useLive.getState()
  return (
    <MemberList {...sheet} title={t('黑名单')} members={banned} none={t('暂无被移出的用户')}>
      {({ userId }) => <PillButton label={t('解除')} onPress={() => void attempt(unban(userId))} />}
    </MemberList>
  )
}

/**
 * What the two plain lists have in common. The SheetProps part is passed on to Sheet unchanged.
 */
type ListProps = SheetProps & {
  title: string
  members: LiveMember[]
  /** Shown for an empty list. */
  none: string
  /** Renders the buttons for a member. */
  children: (member: LiveMember) => ReactNode
}

/**
 * The count in the title is the length of the list, so three raised hands end in (3). userId
 * serves as the key and therefore has to be unique within `members`.
 */
const MemberList = ({ title, members, none, children, ...sheet }: ListProps) => (
  <Sheet {...sheet} title={`${title} (${members.length})`} scroll>
    {members.length === 0 && <EmptyState text={none} />}
    {members.map((member) => (
      <MemberRow key={member.userId} member={member}>
        {children(member)}
      </MemberRow>
    ))}
  </Sheet>
)

/**
 * `children` may be `false`, as from the `canManage &&` conditions in Members. The row then leaves
 * out the button box altogether.
 */
type RowProps = {
  member: LiveMember
  /** A short text, such as a role. */
  note?: string
  /** Buttons. */
  children?: ReactNode
}

/** A row in a list of members. */
function MemberRow({ member, note, children }: RowProps) {
  // The name comes from seatName, which also gets the user's own id and the translator.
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

/**
 * The name starts from a basis of 100 and grows, and the automatic start margin pushes the buttons
 * to the far end, including when they have wrapped onto a line of their own.
 */
const styles = StyleSheet.create({
  row: { ...inRow, flexWrap: 'wrap', columnGap: 10, rowGap: 4, minHeight: 52, paddingVertical: 6 },
  /** On narrow screens the buttons wrap below the name. */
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
  part: {
    marginTop: 10,
    marginBottom: 2,
    fontFamily: ff.bodySemi,
    fontSize: 13,
    color: color.muted,
  },
})
