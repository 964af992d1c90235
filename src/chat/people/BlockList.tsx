/*
 * Lists the blocked people and unblocks one after a confirmation. Blocked loads the list, and once
 * the store reports success it takes the person out of the loaded answer instead of loading
 * everything again. It sits inside PeopleScreen, which draws it only for a signed-in user and
 * mounts it anew for another account, so one account's list is not carried over to the next.
 */
import { useNavigation } from '@react-navigation/native'
import { FlatList, StyleSheet } from 'react-native'
import { Im } from '../../api/im'
import type { UserBrief } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { askToConfirm } from '../../ui/dialogs'
import { LoadState } from '../../ui/EmptyState'
import { PillButton } from '../../ui/PillButton'
import { Text } from '../../ui/Text'
import { color } from '../../ui/theme'
import { answerOf, useFreshLoad } from '../../ui/useLoad'
import { useChat } from '../store/useChat'
import { PeopleScreen } from './PeopleScreen'
import { PersonRow } from './PersonRow'
import { useBusyPeople } from './useBusyPeople'

/** The people whom the user has blocked. */
export function BlockList() {
  return (
    <PeopleScreen title="黑名单">
      <Blocked />
    </PeopleScreen>
  )
}

/**
 * A response without users counts as an empty list, not as a failure.
 */
const askBlocked = async () => (await Im.blocks()).users ?? []

function Blocked() {
  const t = useT()
  const { navigate } = useNavigation()
  const { load, retry, change } = useFreshLoad('', askBlocked, 'blocked')
  // Without an answer the list is empty too, so loading, failure and an empty block list all reach
  // LoadState, which tells them apart by the load.
  const users = answerOf(load) ?? []
  const { busyIds, run } = useBusyPeople()

  async function unblock({ userId }: UserBrief) {
    const title = t('取消拉黑')
    if (!(await askToConfirm(title, t('取消拉黑后,对方将可以再次给你发消息。'), title))) return
    // The store reports a failure by its result, which is turned into an exception here for run to
    // handle. The throw also skips the change below, so a person who is still blocked stays in the
    // list.
    const request = async () => {
      if (!(await useChat.getState().unblockUser(userId))) throw new Error('请稍后重试')
      // Filters the current answer rather than the users of this render, so two people unblocked
      // at about the same time don't bring each other back.
      change((current) => current.filter((each) => each.userId !== userId))
    }
    await run(userId, request, '操作失败')
  }

  return (
    <FlatList
      data={users}
      extraData={busyIds}
      keyExtractor={({ userId }) => `bl-${userId}`}
      ListHeaderComponent={
        users.length > 0 ? (
          <Text style={styles.note}>
            {t('黑名单中的用户无法给你发消息,你也不会收到对方的消息。')}
          </Text>
        ) : null
      }
      ListEmptyComponent={
        <LoadState icon="shield" load={load} empty={t('黑名单是空的')} onRetry={retry} />
      }
      renderItem={({ item }) => (
        <PersonRow
          person={item}
          onPress={item.handle ? () => navigate('Profile', { handle: item.handle }) : undefined}
        >
          <PillButton
            quiet
            label={t('取消拉黑')}
            busy={busyIds.has(item.userId)}
            onPress={() => unblock(item)}
          />
        </PersonRow>
      )}
    />
  )
}

const styles = StyleSheet.create({
  note: {
    paddingHorizontal: 16,
    paddingVertical: 10,
    fontSize: 13,
    lineHeight: 18,
    color: color.muted,
  },
})
