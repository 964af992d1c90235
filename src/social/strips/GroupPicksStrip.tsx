/*
 * Suggests groups the user has not joined, as a strip of cards with a join button each. A tap goes
 * through `join`, which lets one request run at a time and leaves joining and opening the chat to
 * `joinGroupAndOpen`. Two values track that request: a ref that blocks further taps and a state
 * that marks the card.
 */
import { useNavigation } from '@react-navigation/native'
import { useRef, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { requireLogin } from '../../account/requireLogin'
import type { GroupSummary } from '../../api/im'
import { joinGroupAndOpen } from '../../chat/groups/joinGroupChat'
import { ChatAvatar } from '../../chat/room/ChatAvatar'
import { membersText } from '../../chat/room/membersText'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { MOST_CARDS, Strip, stripCardStyles } from './Strip'

type Props = { groups: readonly GroupSummary[]; onMore: () => void }

/** Groups that the user might join; nothing when all are joined. */
export function GroupPicksStrip({ groups, onMore }: Props) {
  const t = useT()
  const navigation = useNavigation()
  // The group being joined, or null. It sets the label of that card's button and disables it.
  const [joiningId, setJoiningId] = useState<number | null>(null)
  // A ref changes at once, whereas state shows its new value only after the next render. Two quick
  // taps could both pass a check of `joiningId`.
  const isJoining = useRef(false)
  // Filters before cutting, so joined groups do not use up places in the strip.
  const picks = groups.filter(({ joined }) => !joined).slice(0, MOST_CARDS)
  if (picks.length === 0) return null

  async function join(group: GroupSummary) {
    // The lock is checked first, so a tap during a running join does not reach the login check. It
    // covers the other cards too, whose buttons stay enabled. Without a login nothing has been
    // locked yet, and the user can tap again.
    if (isJoining.current || !requireLogin()) return
    isJoining.current = true
    setJoiningId(group.convId)
    // `isMember` is false because `picks` holds only groups that are not joined. The lock stays
    // held while this call is pending.
    await joinGroupAndOpen(navigation, { ...group, isMember: false }, t)
    isJoining.current = false
    setJoiningId(null)
  }

  return (
    <Strip title={t('推荐社群')} onMore={onMore}>
      {picks.map((group) => {
        const { convId, title, avatarUrl, memberCount } = group
        // Compared by id, so the mark stays with the right card even if `groups` changes in the
        // meantime.
        const joining = convId === joiningId
        return (
          <View key={convId} style={stripCardStyles.card}>
            <ChatAvatar url={avatarUrl} size={40} />
            <Text numberOfLines={1} style={stripCardStyles.title}>
              {title || t('群聊')}
            </Text>
            <Text numberOfLines={1} style={stripCardStyles.about}>
              {membersText(t, memberCount)}
            </Text>
            <Pressable
              role="button"
              disabled={joining}
              onPress={() => join(group)}
              style={styles.join}
            >
              <Text style={styles.joinText}>{t(joining ? '加入中…' : '加入')}</Text>
            </Pressable>
          </View>
        )
      })}
    </Strip>
  )
}

const styles = StyleSheet.create({
  join: {
    alignItems: 'center',
    paddingVertical: 7,
    borderRadius: 10,
    backgroundColor: theme.color.primaryTint,
  },
  joinText: { fontSize: 13, fontWeight: '700', color: theme.color.blueInk },
})
