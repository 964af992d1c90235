/*
 * Searches users by name while the field has text, and otherwise lists the known people or, if
 * there are none, the child element. The typed text passes through a delay to become the query,
 * and the query drives the load. Each row calls onPress for a tap on the person, and has a button
 * that sends a friend request. The busy people and those already asked are sets of user ids, given
 * to the list as extraData so that rows redraw when they change.
 */
import { type ReactElement, useState } from 'react'
import { FlatList, Keyboard } from 'react-native'
import { NameCard } from '../../account/NameCard'
import { useSession } from '../../account/session'
import { Im } from '../../api/im'
import { Social, type UserBrief } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { LoadState } from '../../ui/EmptyState'
import { PillButton } from '../../ui/PillButton'
import { overList, SearchField } from '../../ui/SearchField'
import { Heading, Text } from '../../ui/Text'
import { besideKeyboard } from '../../ui/TextInput'
import { S } from '../../ui/theme'
import { toast } from '../../ui/toast'
import { useDebounced } from '../../ui/useDebounced'
import { answerOf, useLoad } from '../../ui/useLoad'
import { PersonRow } from './PersonRow'
import { useBusyPeople } from './useBusyPeople'

/**
 * The spread stands first, so the spacing set here wins over that of S.label.
 */
export const headingOverList = {
  ...S.label,
  marginBottom: 0,
  paddingHorizontal: 16,
  paddingVertical: 8,
}

type Props = {
  onPress: (person: UserBrief) => unknown
  /** Shown until the user types, below the heading. */
  known?: readonly UserBrief[]
  /**
   * Drawn as it is, so it must already be translated. It appears only above at least one known
   * person.
   */
  heading?: string
  /** Shown if `known` is empty. */
  children: ReactElement
}

/** Finds users by name, and sends friend requests. */
export function PeopleSearch({ onPress, known = [], heading, children }: Props) {
  const t = useT()
  const myId = useSession(({ user }) => user?.id)
  const [text, setText] = useState('')
  const query = useDebounced(text, 300)
  // A field with nothing but spaces is no search, so the known people stay.
  const isSearch = text.trim() !== ''
  // An empty query is answered with an empty list, without a request.
  const { load, retry } = useLoad(query, async () =>
    query ? ((await Social.searchUsers(query)).users ?? []) : [],
  )
  // The query lags behind the field. While "alice" is in the field and the query is still "al",
  // the results for "al" are hidden and the list shows as loading, so a tap can't hit a result of
  // the older text.
  const isTyping = query !== text.trim()
  const found = isTyping ? [] : (answerOf(load) ?? [])
  const { busyIds, run } = useBusyPeople()
  /** People who got a request from this screen. */
  const [requestedIds, setRequestedIds] = useState<ReadonlySet<number>>(new Set())

  const sendRequest = (userId: number) =>
    run(
      userId,
      async () => {
        const { friended, already } = await Im.friendRequest({ peerUserId: userId })
        // Reached only after the request succeeded, so after a failure the button can be tapped
        // again. The set is copied because React ignores a state that is the same object.
        setRequestedIds((current) => new Set(current).add(userId))
        // An immediate friendship is checked first, then an existing one; only if neither holds
        // does the text say that the request was sent.
        toast(t(friended ? '已成为好友' : already ? '你们已是好友' : '好友请求已发送'))
      },
      '添加失败',
    )

  return (
    <>
      <SearchField
        value={text}
        onChangeText={setText}
        placeholder={t('搜索用户名或昵称')}
        style={overList}
      />
      <FlatList
        data={isSearch ? found : known}
        extraData={[busyIds, requestedIds]}
        keyExtractor={({ userId }) => String(userId)}
        {...besideKeyboard}
        ListHeaderComponent={
          isSearch ? null : (
            <>
              <NameCard />
              {known.length > 0 && <Heading style={headingOverList}>{heading}</Heading>}
            </>
          )
        }
        ListEmptyComponent={
          isSearch ? (
            <LoadState
              icon="search"
              load={isTyping ? { status: 'loading' } : load}
              empty={t('没有找到相关用户')}
              onRetry={retry}
            />
          ) : (
            children
          )
        }
        renderItem={({ item }) => {
          const { userId } = item
          // Looked up by id, so the button also stays disabled when another query finds the same
          // person. The set is lost when the screen unmounts.
          const isRequested = requestedIds.has(userId)
          return (
            <PersonRow
              person={item}
              onPress={() => {
                Keyboard.dismiss()
                onPress(item)
              }}
            >
              {userId === myId ? (
                <Text style={S.hint}>{t('自己')}</Text>
              ) : (
                <PillButton
                  quiet={isRequested}
                  label={t(isRequested ? '已申请' : '加好友')}
                  busy={busyIds.has(userId)}
                  disabled={isRequested}
                  onPress={() => sendRequest(userId)}
                />
              )}
            </PersonRow>
          )
        }}
      />
    </>
  )
}
