/*
 * Searches for groups while the user types and opens or joins the one that is pressed. The text is
 * debounced and turned into a query by `groupQuery`, and the query serves as the key of `useLoad`;
 * an empty one loads the recommended groups instead. Pressing a row passes the group to
 * `joinGroupAndOpen`, with `joiningId` marking that row as busy meanwhile. The outer component
 * handles the route parameter and the login prompt, the inner one holds the search state.
 */
import { useState } from 'react'
import { type GroupSummary, Im } from '../../../api/im'
import { useT } from '../../../i18n/i18n'
import { useParams } from '../../../navigation/useParams'
import { useStack } from '../../../navigation/useStack'
import { LoadState } from '../../../ui/EmptyState'
import { List } from '../../../ui/List'
import { PullToRefresh } from '../../../ui/PullToRefresh'
import { overList, SearchField } from '../../../ui/SearchField'
import { Heading } from '../../../ui/Text'
import { besideKeyboard } from '../../../ui/TextInput'
import { useBusy } from '../../../ui/useBusy'
import { useDebounced } from '../../../ui/useDebounced'
import { answerOf, useLoad } from '../../../ui/useLoad'
import { PeopleScreen } from '../../people/PeopleScreen'
import { headingOverList } from '../../people/PeopleSearch'
import { joinGroupAndOpen } from '../joinGroupChat'
import { GroupRow } from './GroupRow'
import { groupQuery } from './groupQuery'

/** Finds groups by name, code or invite link, and joins them. */
export function GroupDiscover() {
  const code = useParams('GroupDiscover')?.code
  // Opening a link while the screen is visible starts a new search.
  return (
    <PeopleScreen title="发现群聊" invitation="登录后查找和加入群聊">
      <Search key={code} code={code} />
    </PeopleScreen>
  )
}

function Search({ code = '' }: { code?: string }) {
  const t = useT()
  const navigation = useStack()
  // `useState` reads `code` at mounting alone. The `key` given by the parent is what brings a new
  // code into the field, by mounting this component afresh.
  const [text, setText] = useState(code)
  // Waits for 350 ms without typing. Spaces at the ends don't count: `abc` and `abc ` give the
  // same query and thus the same key.
  const query = groupQuery(useDebounced(text, 350))
  /** Loads the recommended groups if the text is empty. */
  const find = async () =>
    (await (query ? Im.searchGroups(query) : Im.recommendedGroups())).groups ?? []
  const { load, retry } = useLoad(query, find)
  // Without an answer the list is empty, which lets `LoadState` show the state of the load in its
  // place.
  const groups = answerOf(load) ?? []
  const [joiningId, setJoiningId] = useState<number>()
  const { run } = useBusy()

  function enter(group: GroupSummary) {
    const { convId, joined = false } = group
    void run(async () => {
      // Set inside the job, so the mark appears when `run` starts it and not merely on a press.
      setJoiningId(convId)
      // After joining, Back returns to the screen before the search.
      const open = joined ? navigation.navigate : navigation.replace
      // The helper expects an object with `navigate`, so `replace` is handed over under that name
      // when the user is not yet a member.
      await joinGroupAndOpen({ navigate: open }, { ...group, isMember: joined }, t)
      setJoiningId(undefined)
    })
  }

  // The heading for recommendations depends on the debounced query, so it stays for a moment after
  // typing begins. It is left out above an empty list.
  return (
    <>
      <SearchField
        value={text}
        onChangeText={setText}
        placeholder={t('搜索群名称 / 群号 / 粘贴邀请链接')}
        style={overList}
      />
      <List
        data={groups}
        extraData={joiningId}
        keyExtractor={({ convId }) => String(convId)}
        {...besideKeyboard}
        renderItem={({ item }) => (
          <GroupRow
            group={item}
            isJoining={item.convId === joiningId}
            onPress={() => enter(item)}
          />
        )}
        ListHeaderComponent={
          query || groups.length === 0 ? null : (
            <Heading style={headingOverList}>{t('推荐群聊')}</Heading>
          )
        }
        ListEmptyComponent={
          <LoadState
            icon="search"
            load={load}
            empty={t(query ? '没有找到相关群聊' : '暂无推荐群聊')}
            onRetry={retry}
          />
        }
        refreshControl={<PullToRefresh reload={retry} />}
        maintainVisibleContentPosition={{ disabled: true }}
      />
    </>
  )
}
