import { useFocusEffect, useNavigation } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { requireLogin } from '../../account/requireLogin'
import { useSession } from '../../account/session'
import { type GroupSummary, Im } from '../../api/im'
import { joinGroupAndOpen } from '../../chat/groups/joinGroupChat'
import { useT } from '../../i18n/i18n'
import { FailedNote, Note } from '../../ui/Note'
import { Spinner } from '../../ui/ScreenFrame'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'
import { useBusy } from '../../ui/useBusy'
import { JoinGroupCard } from '../kit/JoinGroupCard'

type Groups = { official: GroupSummary[]; hot: GroupSummary[] }
type Found = Groups | 'loading' | 'failed'

/** Invites whoever has no chat yet into the official and the popular groups. */
export function CommunityTab() {
  const t = useT()
  const userId = useSession(({ user }) => user?.id)
  return (
    <ScrollView contentContainerStyle={styles.page}>
      <Text role="heading" style={styles.title}>
        {t('还没有聊天')}
      </Text>
      <Text style={S.emptyText}>{t('加入一个社群,认识聊币的朋友')}</Text>
      {userId ? (
        <Communities key={userId} />
      ) : (
        <Note action={t('登录 / 注册')} onPress={requireLogin} />
      )}
    </ScrollView>
  )
}

function Communities() {
  const t = useT()
  const [found, setFound] = useState<Found>('loading')
  const openGroup = useOpenGroup()

  const load = useCallback(async () => {
    const next = await findGroups()
    // What is listed stays when a later look fails.
    setFound((before) => (next === 'failed' && typeof before === 'object' ? before : next))
  }, [])

  useFocusEffect(useCallback(() => void load(), [load]))

  function retry() {
    setFound('loading')
    void load()
  }

  if (found === 'loading') {
    return <Spinner style={{ paddingVertical: 40 }} />
  }
  if (found === 'failed') {
    return <FailedNote onRetry={retry} />
  }
  const { official, hot } = found
  if (official.length + hot.length === 0) return <Note text={t('暂无推荐社群')} />
  return (
    <>
      <Section title={t('官方社群')} groups={official} isOfficial onOpen={openGroup} />
      <Section title={t('热门社群')} groups={hot} onOpen={openGroup} />
    </>
  )
}

type SectionProps = {
  title: string
  groups: readonly GroupSummary[]
  isOfficial?: boolean
  onOpen: (group: GroupSummary) => void
}

function Section({ title, groups, isOfficial = false, onOpen }: SectionProps) {
  if (groups.length === 0) return null
  return (
    <>
      <Text role="heading" style={styles.section}>
        {title}
      </Text>
      {groups.map((group) => (
        <JoinGroupCard
          key={group.convId}
          group={group}
          isOfficial={isOfficial}
          onPress={() => onOpen(group)}
        />
      ))}
    </>
  )
}

/** Opens a group, which the user joins first when needed. */
function useOpenGroup() {
  const t = useT()
  const navigation = useNavigation()
  const { run } = useBusy()
  return ({ joined, ...group }: GroupSummary) =>
    void run(() => joinGroupAndOpen(navigation, { ...group, isMember: joined }, t))
}

/** One of the two lists is enough. */
async function findGroups(): Promise<Groups | 'failed'> {
  const [official, recommended] = await Promise.all([
    Im.officialGroups().catch(() => null),
    Im.recommendedGroups().catch(() => null),
  ])
  if (!official && !recommended) return 'failed'
  const officialIds = new Set(official?.groups?.map(({ convId }) => convId))
  return {
    official: official?.groups ?? [],
    hot: (recommended?.groups ?? []).filter(({ convId }) => !officialIds.has(convId)),
  }
}

const styles = StyleSheet.create({
  page: { padding: 16, paddingTop: 28, gap: 8 },
  title: { fontSize: 18, fontWeight: '700', textAlign: 'center', color: theme.color.text },
  section: { ...S.label, marginTop: 18 },
})
