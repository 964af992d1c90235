/*
 * Builds two feed strips, one of live rooms and one of groups to join, on a shared private frame.
 * Each strip gets its full list from outside, cuts it to the card limit and renders nothing if no
 * card is left. A live card is one large button that opens its room, whereas a group card reacts
 * only on its join button. Joining runs through a shared hook, which also tells which group is
 * being joined.
 */
import { useNavigation } from '@react-navigation/native'
import type { ReactNode } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import type { GroupSummary } from '../../api/im'
import type { LiveRoomInfo } from '../../api/live'
import { ChatAvatar } from '../../chat/room/ChatAvatar'
import { membersText } from '../../chat/room/membersText'
import { useT } from '../../i18n/i18n'
import { LinkButton } from '../../ui/LinkButton'
import { Heading, OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, inRow, S } from '../../ui/theme'
import { LIVE_RED } from '../kit/FeedItem'
import { useOpenGroup } from '../kit/useOpenGroup'

/** Maximum number of cards. The others are behind "More". */
const MAX_CARDS = 8

type StripProps = {
  title: string
  /** Shown before the title. */
  mark?: ReactNode
  /**
   * Decided by each strip: the live strip passes on its caller's handler, while the group strip
   * navigates by itself.
   */
  onMore: () => void
  children: ReactNode
}

/** A horizontal list of cards in the feed. */
function Strip({ title, mark, onMore, children }: StripProps) {
  const t = useT()
  return (
    <View style={{ paddingVertical: 14 }}>
      <View style={styles.head}>
        {mark}
        <Heading style={styles.heading}>{title}</Heading>
        <LinkButton small label={t('更多')} onPress={onMore} />
      </View>
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        contentContainerStyle={styles.cards}
      >
        {children}
      </ScrollView>
    </View>
  )
}

type LiveProps = { rooms: readonly LiveRoomInfo[]; onMore: () => void }

/** Live rooms. Hidden if there are none. */
export function LiveNowStrip({ rooms, onMore }: LiveProps) {
  const t = useT()
  const { navigate } = useNavigation()
  // This return has to stay below the hooks. React needs the same hooks in each render, and the
  // list can become empty or filled while the strip is mounted.
  if (rooms.length === 0) return null
  // One element serves as the mark of the heading and again in each card. React elements are
  // immutable, so sharing it is fine.
  const dot = <View style={styles.dot} />
  // A room without a listener count invites the user to enter. The check is for `undefined` rather
  // than for a falsy value, so a count of 0 is still shown as a number.
  return (
    <Strip title={t('正在直播')} mark={dot} onMore={onMore}>
      {rooms.slice(0, MAX_CARDS).map(({ code, title, online }) => (
        <Touch key={code} onPress={() => navigate('LiveRoom', { code })} style={styles.card}>
          <View style={styles.live}>
            {dot}
            <Text style={styles.liveText}>{t('直播中')}</Text>
          </View>
          <Text numberOfLines={2} style={[styles.title, styles.roomTitle]}>
            {title}
          </Text>
          <OneLine style={S.small}>
            {online === undefined ? t('进入收听') : `${online} ${t('人在听')}`}
          </OneLine>
        </Touch>
      ))}
    </Strip>
  )
}

/** Groups that the user can join. Hidden if all are joined. */
export function GroupPicksStrip({ groups }: { groups: readonly GroupSummary[] }) {
  const t = useT()
  const { navigate } = useNavigation()
  const { joiningId, openGroup } = useOpenGroup()
  // Filters before it cuts. If 3 of the first 8 groups out of 20 are joined, cutting first would
  // leave 5 cards, although later groups could fill the strip.
  const picks = groups.filter(({ joined }) => !joined).slice(0, MAX_CARDS)
  // Tests the filtered list, because `groups` can be full of joined groups and still give no card.
  // Without this, a heading would stand above an empty row.
  if (picks.length === 0) return null
  return (
    <Strip title={t('推荐社群')} onMore={() => navigate('GroupDiscover')}>
      {picks.map((group) => {
        // The whole `group` is kept besides its fields because `openGroup` takes the object. An
        // empty title falls back to a general word for a group chat.
        const { convId, title, avatarUrl, memberCount } = group
        // Compares ids, so only the card being joined is disabled and changes its text; the other
        // join buttons stay usable.
        const joining = convId === joiningId
        return (
          <View key={convId} style={styles.card}>
            <ChatAvatar url={avatarUrl} size={40} />
            <OneLine style={styles.title}>{title || t('群聊')}</OneLine>
            <OneLine style={S.small}>{membersText(t, memberCount)}</OneLine>
            <Touch disabled={joining} onPress={() => openGroup(group)} style={styles.join}>
              <Text style={styles.joinText}>{t(joining ? '加入中…' : '加入')}</Text>
            </Touch>
          </View>
        )
      })}
    </Strip>
  )
}

/**
 * `roomTitle` reserves 36 points, which is two lines of 18. A room with a short title therefore
 * keeps its last line at the same height as its neighbours.
 */
const styles = StyleSheet.create({
  head: { ...inRow, gap: 6, paddingHorizontal: 16 },
  heading: { ...S.heading, flex: 1 },
  cards: { gap: 10, paddingHorizontal: 16, paddingTop: 10 },
  card: {
    width: 150,
    gap: 8,
    padding: 12,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: color.border,
    backgroundColor: color.surface,
  },
  title: { fontSize: 14, fontWeight: '700' },
  roomTitle: { flex: 1, minHeight: 36, lineHeight: 18 },
  dot: { width: 7, height: 7, borderRadius: 4, backgroundColor: LIVE_RED },
  live: { ...inRow, gap: 5 },
  liveText: { fontSize: 11, fontWeight: '700', color: LIVE_RED },
  join: {
    alignItems: 'center',
    paddingVertical: 7,
    borderRadius: 10,
    backgroundColor: color.primaryTint,
  },
  joinText: { fontSize: 13, fontWeight: '700', color: color.blueInk },
})
