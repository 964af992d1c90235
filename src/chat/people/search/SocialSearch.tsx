import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import type { GroupSummary } from '../../../api/im'
import { useT } from '../../../i18n/i18n'
import { AuthorRow } from '../../../social/feed/AuthorRow'
import { FeedNote } from '../../../social/feed/FeedNote'
import { GroupCard } from '../../../social/feed/GroupCard'
import { Icon } from '../../../ui/Icon'
import { Spinner } from '../../../ui/ScreenFrame'
import { Text } from '../../../ui/Text'
import { TextInput } from '../../../ui/TextInput'
import { type Palette, S, useTheme, useThemedStyles } from '../../../ui/theme'
import { useLoad } from '../../../ui/useLoad'
import { useRested } from '../useRested'
import { RoomRow } from './RoomRow'
import { Section } from './Section'
import { type Found, searchAll } from './searchAll'

/** Looks for users, groups and live rooms at the same time. */
export function SocialSearch() {
  const t = useT()
  const [text, setText] = useState('')
  const words = useRested(text, 350)
  const { load, retry } = useLoad(words, () => searchAll(words))

  function results() {
    if (!text.trim()) return <FeedNote text={t('输入用户名、昵称、群名、群号或直播房号')} />
    if (words !== text.trim() || load.status === 'loading') return <Spinner />
    if (load.status === 'failed') {
      return <FeedNote text={t('搜索失败,请检查网络后重试')} action={t('重试')} onPress={retry} />
    }
    const { users, groups, rooms } = load.answer
    const isNothing = users.length + groups.length + rooms.length === 0
    return isNothing ? <FeedNote text={t('没有找到相关结果')} /> : <Results found={load.answer} />
  }

  return (
    <View style={S.screen}>
      <SearchBar text={text} onChange={setText} />
      {results()}
    </View>
  )
}

function SearchBar({ text, onChange }: { text: string; onChange: (text: string) => void }) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  const { color } = useTheme()
  const { goBack } = useNavigation()
  return (
    <View style={styles.bar}>
      <View style={{ flex: 1, justifyContent: 'center' }}>
        <TextInput
          autoFocus
          value={text}
          onChangeText={onChange}
          placeholder={t('搜索用户、群、直播间')}
          aria-label={t('搜索用户、群、直播间')}
          autoCapitalize="none"
          autoCorrect={false}
          returnKeyType="search"
          style={[S.input, styles.field]}
        />
        {!!text && (
          <Pressable
            role="button"
            aria-label={t('清空')}
            hitSlop={8}
            onPress={() => onChange('')}
            style={styles.clear}
          >
            <Icon name="close" size={15} color={color.muted} />
          </Pressable>
        )}
      </View>
      <Pressable role="button" hitSlop={8} onPress={goBack}>
        <Text style={styles.cancel}>{t('取消')}</Text>
      </Pressable>
    </View>
  )
}

function Results({ found }: { found: Found }) {
  const t = useT()
  const { navigate } = useNavigation()

  function openGroup({ convId, title, joined, code }: GroupSummary) {
    if (joined) navigate('ChatRoom', { convId, title, type: 'group' })
    else navigate('GroupDiscover', { code: code || title })
  }

  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="on-drag"
      contentContainerStyle={{ padding: 16, gap: 24 }}
    >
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
          <GroupCard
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
          <RoomRow
            key={room.code}
            room={room}
            onPress={() => navigate('LiveRoom', { code: room.code })}
          />
        )}
      />
    </ScrollView>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    bar: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      paddingHorizontal: 16,
      paddingVertical: 8,
    },
    field: { paddingEnd: 40 },
    clear: { position: 'absolute', end: 12 },
    cancel: { fontSize: 15, fontWeight: '600', color: color.primary },
  })
