/*
 * Loads one list of people around a user and shows each as a row that opens their profile. The
 * route parameters choose the user and the direction, which also settles the title and the text
 * for an empty list.
 */
import { ScrollView } from 'react-native'
import { Social } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { useStack } from '../../navigation/useStack'
import { LoadState } from '../../ui/EmptyState'
import { Screen } from '../../ui/headers'
import { useLoad } from '../../ui/useLoad'
import { AuthorRow } from '../kit/AuthorRow'

/** Lists the followers of a user, or the users they follow. */
export function Relations() {
  const params = useParams('Relations')
  const t = useT()
  const { push } = useStack()
  const { handle } = params
  // Any value other than 'following', including a missing one, means followers.
  const rel = params.rel === 'following' ? 'following' : 'followers'
  // The key names everything the request depends on, such as "ann followers", so the two lists of
  // one user don't share a key.
  const { load, retry } = useLoad(
    `${handle} ${rel}`,
    () => Social.relations(handle, rel),
    'relations',
  )
  // The list is also empty while loading and after a failure, so the single length check below
  // sends all these cases to `LoadState`, which tells them apart by `load`.
  const { list = [] } = load.status === 'ready' ? load.answer : {}
  const [title, emptyText] =
    rel === 'following'
      ? [t('关注', '关注的人'), t('还没有关注任何人')]
      : [t('粉丝'), t('还没有粉丝')]

  return (
    <Screen title={title}>
      {list.length === 0 ? (
        <LoadState
          load={load}
          missing={t('用户不存在')}
          icon="user"
          empty={emptyText}
          onRetry={retry}
        />
      ) : (
        <ScrollView contentContainerStyle={{ padding: 16, gap: 18 }}>
          {list.map((person) => (
            <AuthorRow
              key={person.userId}
              author={{ ...person, official: false }}
              sub={person.bio ?? undefined}
              onPress={() => push('Profile', { handle: person.handle })}
            />
          ))}
        </ScrollView>
      )}
    </Screen>
  )
}
