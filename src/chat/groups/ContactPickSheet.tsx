import { useEffect, useState } from 'react'
import { FlatList, StyleSheet } from 'react-native'
import type { UserBrief } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { FailedNote, Note } from '../../ui/Note'
import { Spinner } from '../../ui/ScreenFrame'
import { Sheet } from '../../ui/Sheet'
import { TextInput } from '../../ui/TextInput'
import { S } from '../../ui/theme'
import { answerOf, useLoad } from '../../ui/useLoad'
import { askFriends } from '../people/askFriends'
import { PersonCheck } from './PersonCheck'
import { personMatches } from './personMatches'
import { toggled } from './toggled'

type ContactPickSheetProps = {
  visible: boolean
  /** The sheet never closes itself: it only asks. */
  onClose: () => void
  onPicked: (friends: UserBrief[]) => void
  /** Whom not to offer. */
  excludeUserId?: number
  excludeUserIds?: readonly number[]
  /** Source texts. */
  title?: string
  actionLabel?: string
  busy?: boolean
}

/** Chooses several of the user's friends. */
export function ContactPickSheet({
  visible,
  onClose,
  onPicked,
  excludeUserId,
  excludeUserIds = [],
  title = '推荐好友',
  actionLabel = '推荐',
  busy = false,
}: ContactPickSheetProps) {
  const t = useT()
  const { load, retry } = useLoad(visible ? 'friends' : null, askFriends, 'friends')
  const friends = answerOf(load) ?? []
  const [search, setSearch] = useState('')
  const [chosen, setChosen] = useState<number[]>([])

  useEffect(() => {
    if (!visible) return
    setSearch('')
    setChosen([])
  }, [visible])

  const offered = friends.filter(
    ({ userId }) => userId !== excludeUserId && !excludeUserIds.includes(userId),
  )
  const picked = offered.filter(({ userId }) => chosen.includes(userId))
  const action = t(actionLabel)

  function nothing() {
    if (load.status === 'failed') return <FailedNote onRetry={() => void retry()} />
    if (search.trim()) return <Note text={t('没有匹配的好友')} />
    return <Note text={t(excludeUserIds.length ? '好友都已在群里了' : '还没有好友')} />
  }

  return (
    <Sheet
      visible={visible}
      onClose={onClose}
      title={t(title)}
      cta={picked.length ? `${action} · ${picked.length}` : action}
      ctaDisabled={picked.length === 0}
      ctaLoading={busy}
      onCta={() => onPicked(picked)}
    >
      <TextInput
        value={search}
        onChangeText={setSearch}
        placeholder={t('搜索好友')}
        aria-label={t('搜索好友')}
        autoCapitalize="none"
        autoCorrect={false}
        style={S.input}
      />
      {load.status === 'loading' ? (
        <Spinner style={styles.spinner} />
      ) : (
        <FlatList
          data={offered.filter((friend) => personMatches(friend, search))}
          extraData={chosen}
          keyExtractor={({ userId }) => String(userId)}
          keyboardShouldPersistTaps="handled"
          style={styles.list}
          ListEmptyComponent={nothing()}
          renderItem={({ item }) => (
            <PersonCheck
              person={item}
              isChosen={chosen.includes(item.userId)}
              onToggle={(userId) => setChosen((now) => toggled(now, userId))}
            />
          )}
        />
      )}
    </Sheet>
  )
}

const styles = StyleSheet.create({
  list: { maxHeight: 380, marginTop: 8 },
  spinner: { paddingVertical: 48 },
})
