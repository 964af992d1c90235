import { useState } from 'react'
import { StyleSheet } from 'react-native'
import type { GroupSummary } from '../../../api/im'
import { useT } from '../../../i18n/i18n'
import type { RouteParams } from '../../../navigation/routes'
import { useStack } from '../../../navigation/useStack'
import { RefreshControl } from '../../../platform/RefreshControl'
import { List } from '../../../ui/List'
import { FailedNote, Note } from '../../../ui/Note'
import { Spinner } from '../../../ui/ScreenFrame'
import { overList, SearchField } from '../../../ui/SearchField'
import { Heading } from '../../../ui/Text'
import { besideKeyboard } from '../../../ui/TextInput'
import { S } from '../../../ui/theme'
import { useBusy } from '../../../ui/useBusy'
import { OwnScreen } from '../../people/OwnScreen'
import { joinGroupAndOpen } from '../joinGroupChat'
import { GroupRow } from './GroupRow'
import { useGroupSearch } from './useGroupSearch'

type Props = {
  route: { params?: RouteParams['GroupDiscover'] }
}

/** Finds groups by name, code or invite link, and joins them. */
export function GroupDiscover({ route: { params } }: Props) {
  // A link that is opened while the screen shows begins a new search.
  return (
    <OwnScreen title="发现群聊" invitation="登录后查找和加入群聊">
      <Search key={params?.code} code={params?.code} />
    </OwnScreen>
  )
}

function Search({ code = '' }: { code?: string }) {
  const t = useT()
  const navigation = useStack()
  const [text, setText] = useState(code)
  const { groups, status, reload, retry } = useGroupSearch(text)
  const [refreshing, setRefreshing] = useState(false)
  const [joiningId, setJoiningId] = useState<number>()
  const { run } = useBusy()
  const isSearch = text.trim() !== ''

  async function refresh() {
    setRefreshing(true)
    await reload()
    setRefreshing(false)
  }

  function enter(group: GroupSummary) {
    const { convId, joined = false } = group
    void run(async () => {
      setJoiningId(convId)
      // A new member goes back to where the search began.
      const open = joined ? navigation.navigate : navigation.replace
      await joinGroupAndOpen({ navigate: open }, { ...group, isMember: joined }, t)
      setJoiningId(undefined)
    })
  }

  return (
    <>
      <SearchField
        value={text}
        onChangeText={setText}
        placeholder={t('搜索群名称 / 群号 / 粘贴邀请链接')}
        style={overList}
      />
      {status === 'loading' ? (
        <Spinner />
      ) : (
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
            isSearch ? null : <Heading style={styles.heading}>{t('推荐群聊')}</Heading>
          }
          ListEmptyComponent={
            status === 'failed' ? (
              <FailedNote onRetry={retry} />
            ) : (
              <Note icon="search" text={t(isSearch ? '没有找到相关群聊' : '暂无推荐群聊')} />
            )
          }
          refreshControl={<RefreshControl refreshing={refreshing} onRefresh={refresh} />}
          maintainVisibleContentPosition={{ disabled: true }}
        />
      )}
    </>
  )
}

const styles = StyleSheet.create({
  heading: { ...S.label, marginBottom: 0, paddingHorizontal: 16, paddingVertical: 8 },
})
