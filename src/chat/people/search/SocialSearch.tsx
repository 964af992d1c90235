/*
 * Searches while the user types and shows the results by kind. The typed text becomes `query`
 * after a delay, `query` drives the load through `searchAll`, and `results` picks what to draw: a
 * hint, a spinner, an error, a note that nothing was found, or `Results`. `Results` turns users,
 * groups and rooms into rows that lead to a profile, a group or a live room. Each `Section` keeps
 * for itself whether it is expanded.
 */
import { useNavigation } from '@react-navigation/native'
import { type ReactNode, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import type { LiveRoomInfo } from '../../../api/live'
import { fmtT, useT } from '../../../i18n/i18n'
import { AuthorRow } from '../../../social/kit/AuthorRow'
import { JoinGroupCard } from '../../../social/kit/JoinGroupCard'
import { useOpenGroup } from '../../../social/kit/useOpenGroup'
import { EmptyState, ErrorState } from '../../../ui/EmptyState'
import { SubHeader } from '../../../ui/headers'
import { Icon } from '../../../ui/Icon'
import { ItemRow } from '../../../ui/ItemRow'
import { LinkButton } from '../../../ui/LinkButton'
import { PillFace } from '../../../ui/PillButton'
import { Spinner } from '../../../ui/ScreenFrame'
import { SearchField } from '../../../ui/SearchField'
import { Heading } from '../../../ui/Text'
import { besideKeyboard } from '../../../ui/TextInput'
import { color, inRow, S } from '../../../ui/theme'
import { useDebounced } from '../../../ui/useDebounced'
import { useLoad } from '../../../ui/useLoad'
import { type Found, searchAll } from './searchAll'

/** Searches users, groups and live rooms at the same time. */
export function SocialSearch() {
  const t = useT()
  const [text, setText] = useState('')
  // The field shows `text` at once, while the search uses the delayed copy, so that fast typing
  // doesn't start a search for each letter.
  const query = useDebounced(text, 350)
  const { load, retry } = useLoad(query, () => searchAll(query))

  function results() {
    // Checks the live text instead of `query`, so clearing the field brings the hint back without
    // waiting for the delay.
    if (!text.trim())
      return <EmptyState icon="search" text={t('输入用户名、昵称、群名、群号或直播房号')} />
    // During the delay `query` still belongs to the older text. With 'foxy' typed and 'fox'
    // searched, the results for 'fox' are held back behind the spinner.
    if (query !== text.trim() || load.status === 'loading') return <Spinner />
    // A partial failure doesn't get here: `searchAll` leaves the failed kinds empty, and the
    // others are still shown.
    if (load.status === 'failed') {
      return <ErrorState text={t('搜索失败,请检查网络后重试')} onRetry={retry} />
    }
    const { users, groups, rooms } = load.answer
    const isNothing = users.length + groups.length + rooms.length === 0
    return isNothing ? (
      <EmptyState icon="search" text={t('没有找到相关结果')} />
    ) : (
      <Results found={load.answer} />
    )
  }

  return (
    <View style={S.screen}>
      <SubHeader title={t('搜索')}>
        <SearchField
          autoFocus
          value={text}
          onChangeText={setText}
          placeholder={t('搜索用户、群、直播间')}
        />
      </SubHeader>
      {results()}
    </View>
  )
}

/**
 * The spinner replaces this component while a new text is searched, so all sections start
 * collapsed again with the next results.
 */
function Results({ found }: { found: Found }) {
  const t = useT()
  const { navigate } = useNavigation()
  const { openGroup } = useOpenGroup()

  // A count of zero is shown as such; only a missing count leaves the code alone.
  const aboutRoom = ({ code, online: n }: LiveRoomInfo) =>
    n === undefined ? `${t('房号')} ${code}` : fmtT(t('{n} 人 · 房号 {code}'), { n, code })

  return (
    <ScrollView {...besideKeyboard} contentContainerStyle={{ padding: 16, gap: 24 }}>
      <Section
        title={t('用户', '用户列表')}
        items={found.users}
        render={(user) => (
          <AuthorRow
            key={user.userId}
            author={user}
            sub={`@${user.handle}`}
            onPress={() => navigate('Profile', { handle: user.handle })}
          />
        )}
      />
      <Section
        title={t('群聊', '群聊列表')}
        items={found.groups}
        render={(group) => (
          <JoinGroupCard
            key={group.convId}
            group={group}
            isOfficial={false}
            onPress={() => openGroup(group)}
          />
        )}
      />
      <Section
        title={t('直播间')}
        items={found.rooms}
        render={(room) => (
          <ItemRow
            key={room.code}
            role="button"
            face={<Icon name="radar" size={21} color={color.red} />}
            title={room.title}
            about={`${t('直播中')} · ${aboutRoom(room)}`}
            onPress={() => navigate('LiveRoom', { code: room.code })}
            style={S.card}
          >
            <PillFace label={t('进入')} />
          </ItemRow>
        )}
      />
    </ScrollView>
  )
}

/**
 * Five items show no link, while seven show the first five and a link with the total of 7.
 */
const FIRST = 5

type SectionProps<Item> = {
  title: string
  items: readonly Item[]
  /**
   * Must set a `key` on its element, because the results are placed in an array.
   */
  render: (item: Item) => ReactNode
}

/** A section of results: the first few, and the others after a tap. */
function Section<Item>({ title, items, render }: SectionProps<Item>) {
  const t = useT()
  const [showsAll, setShowsAll] = useState(false)
  // Comes after the hooks, because React needs the same hooks in each render, also when the items
  // vanish or arrive later.
  if (items.length === 0) return null
  return (
    <View style={{ gap: 12 }}>
      <View style={styles.head}>
        <Heading style={styles.title}>{title}</Heading>
        {!showsAll && items.length > FIRST && (
          <LinkButton
            small
            label={`${t('查看全部')} ${items.length}`}
            onPress={() => setShowsAll(true)}
          />
        )}
      </View>
      {items.slice(0, showsAll ? undefined : FIRST).map(render)}
    </View>
  )
}

const styles = StyleSheet.create({
  head: { ...inRow, justifyContent: 'space-between' },
  title: { ...S.label, marginBottom: 0 },
})
