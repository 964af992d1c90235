/*
 * Lists the people who can join a new group, below whatever the parent passes as `children`.
 * `findPeople` combines the conversations in the chat store with friends and followed people, and
 * `linesOf` flattens the two resulting sections into one array of heading and person lines for a
 * single list. The selection belongs to the parent: a press goes out through `onToggle`, and
 * `chosen` comes back to mark the rows.
 */
import type { ReactNode } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useSession } from '../../../account/session'
import type { UserBrief } from '../../../api/social'
import { useT } from '../../../i18n/i18n'
import { List } from '../../../ui/List'
import { Heading, Text } from '../../../ui/Text'
import { color, S } from '../../../ui/theme'
import { answerOf, useLoad } from '../../../ui/useLoad'
import { useStableCallbacks } from '../../../ui/useStableCallbacks'
import { PickRow } from '../../people/PickList'
import { askFriends, followedPeople, personChoice } from '../../people/people'
import { useChat } from '../../store/useChat'
import { peopleToPick } from './peopleToPick'

type Props = {
  chosen: readonly number[]
  onToggle: (userId: number) => void
  /** Shown above the people, and scrolls with them. */
  children: ReactNode
}

/** Rows of the same section share a card. */
type Line = { heading: string } | { person: UserBrief; isFirst: boolean; isLast: boolean }

/**
 * An empty section gives no lines, not even its heading. Two people give three lines: the heading,
 * one with `isFirst`, one with `isLast`. A lone person has both flags and so gets a fully rounded
 * card.
 */
const linesOf = (heading: string, people: readonly UserBrief[]): Line[] =>
  people.length === 0
    ? []
    : [
        { heading },
        ...people.map((person, index) => ({
          person,
          isFirst: index === 0,
          isLast: index === people.length - 1,
        })),
      ]

/** Leaves out lists that fail to load. */
async function findPeople() {
  // Reads the store once per load, without subscribing, so a conversation that arrives later
  // doesn't move the rows while the user is choosing.
  const { conversations } = useChat.getState()
  const none: UserBrief[] = []
  // The catch sits on each request, not on `Promise.all`, which would reject as a whole and lose
  // the list that did load.
  const requests = [askFriends, followedPeople].map((load) => load().catch(() => none))
  const [friends = none, followed = none] = await Promise.all(requests)
  return peopleToPick(conversations, friends, followed)
}

/** Selects the first members of a new group. */
export function PeopleList({ chosen, onToggle, children }: Props) {
  const t = useT()
  const userId = useSession(({ user }) => user?.id)
  // The key contains the user id, so another account doesn't share the previous one's people.
  const people = answerOf(useLoad(`${userId}`, findPeople, 'people').load)
  // Typing in the form must not render the rows.
  const { toggle } = useStableCallbacks({ toggle: onToggle })
  // Also empty while loading; the empty component tells the cases apart by `people`, showing a
  // spinner until it is there.
  const lines = people
    ? [...linesOf('最近聊天', people.recent), ...linesOf('通讯录', people.contacts)]
    : []

  // `extraData` is needed because `lines` doesn't change with the selection, so without it the
  // check marks could stay behind.
  return (
    <List
      data={lines}
      extraData={chosen}
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={styles.page}
      keyExtractor={(line) => ('heading' in line ? line.heading : String(line.person.userId))}
      getItemType={(line) => ('heading' in line ? 'heading' : 'person')}
      ListHeaderComponent={
        <View>
          {children}
          <Heading style={[S.heading, { marginTop: 8, marginBottom: 4 }]}>
            {t('选择成员')}
            {chosen.length > 0 && ` · ${chosen.length}`}
          </Heading>
        </View>
      }
      ListEmptyComponent={
        people ? (
          <Text style={S.emptyText}>{t('还没有可选的联系人')}</Text>
        ) : (
          <ActivityIndicator color={color.primary} />
        )
      }
      renderItem={({ item }) =>
        'heading' in item ? (
          <Heading style={styles.heading}>{t(item.heading)}</Heading>
        ) : (
          <View style={[styles.person, item.isFirst && styles.first, item.isLast && styles.last]}>
            <PickRow
              choice={personChoice(item.person)}
              isChosen={chosen.includes(item.person.userId)}
              onPress={() => toggle(item.person.userId)}
            />
          </View>
        )
      }
    />
  )
}

/**
 * The card style is taken apart because a section's card is made of separate rows: each has the
 * background, while the ends carry the corners.
 */
const { borderRadius, backgroundColor } = S.card

const styles = StyleSheet.create({
  page: { padding: 16, paddingBottom: 40 },
  heading: { ...S.label, marginTop: 8, marginStart: 4 },
  person: { paddingHorizontal: S.card.padding, backgroundColor },
  first: { borderTopLeftRadius: borderRadius, borderTopRightRadius: borderRadius },
  last: {
    borderBottomLeftRadius: borderRadius,
    borderBottomRightRadius: borderRadius,
    marginBottom: S.card.marginBottom,
  },
})
