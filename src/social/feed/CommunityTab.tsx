/*
 * Suggests groups to join in place of an empty chat list. Guests get a sign-in button instead, so
 * the groups are not requested for them. For a user, `findGroups` merges two requests into titled
 * sections, which Communities turns into headings and cards.
 */
import { ScrollView, StyleSheet } from 'react-native'
import { requireLogin } from '../../account/requireLogin'
import { useSession } from '../../account/session'
import { Im } from '../../api/im'
import { useT } from '../../i18n/i18n'
import { EmptyState, LoadState } from '../../ui/EmptyState'
import { Heading, Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { useFreshLoad } from '../../ui/useLoad'
import { JoinGroupCard } from '../kit/JoinGroupCard'
import { useOpenGroup } from '../kit/useOpenGroup'

/** Shows official and popular groups to users without a chat. */
export function CommunityTab() {
  const t = useT()
  const userId = useSession(({ user }) => user?.id)
  // The key gives another user a fresh Communities instead of the previous one's state.
  return (
    <ScrollView contentContainerStyle={styles.page}>
      <Heading style={styles.title}>{t('还没有聊天')}</Heading>
      <Text style={S.emptyText}>{t('加入一个社群,认识聊币的朋友')}</Text>
      {userId ? (
        <Communities key={userId} />
      ) : (
        <EmptyState action={t('登录 / 注册')} onPress={requireLogin} />
      )}
    </ScrollView>
  )
}

/** Fails only if both lists fail. */
async function findGroups() {
  // Each request catches its own error, so one failure doesn't reject both. Null marks a failure,
  // as opposed to an answer without groups.
  const [official, recommended] = await Promise.all([
    Im.officialGroups().catch(() => null),
    Im.recommendedGroups().catch(() => null),
  ])
  if (!official && !recommended)
    throw new Error('Could not load the groups: both lists are missing')
  // Keeps a group from appearing twice: with official ids 1 and 2 and recommended ids 2 and 3, the
  // popular section shows just 3. If the official list failed, the set is empty and nothing is
  // removed.
  const officialIds = new Set(official?.groups?.map(({ convId }) => convId))
  // Sections without groups are dropped, so no heading stands alone and an empty result leads to
  // the empty text.
  return [
    { title: '官方社群', isOfficial: true, groups: official?.groups ?? [] },
    {
      title: '热门社群',
      isOfficial: false,
      groups: (recommended?.groups ?? []).filter(({ convId }) => !officialIds.has(convId)),
    },
  ].filter(({ groups }) => groups.length > 0)
}

function Communities() {
  const t = useT()
  const { openGroup } = useOpenGroup()
  const { load, retry } = useFreshLoad('', findGroups)
  if (load.status !== 'ready' || !load.answer.length) {
    return <LoadState load={load} empty={t('暂无推荐社群')} onRetry={retry} />
  }
  // Headings and cards end up as siblings in one flat list, so their keys must differ across both
  // sections.
  return load.answer.flatMap(({ title, isOfficial, groups }) => [
    <Heading key={title} style={styles.section}>
      {t(title)}
    </Heading>,
    ...groups.map((group) => (
      <JoinGroupCard
        key={group.convId}
        group={group}
        isOfficial={isOfficial}
        onPress={() => openGroup(group)}
      />
    )),
  ])
}

const styles = StyleSheet.create({
  page: { padding: 16, paddingTop: 28, gap: 8 },
  title: { fontSize: 18, fontWeight: '700', textAlign: 'center' },
  section: { ...S.label, marginTop: 18 },
})
