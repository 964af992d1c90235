/*
 * Combines two independent loads, the invitation and the list of invitees, in one scrolling
 * screen. The invitation load decides whether a spinner replaces the page, and then whether the
 * card or an error is shown. The list load affects just the second figure and the section at the
 * bottom. Each has its own retry, so a failure in one leaves the other part usable.
 */
import { ScrollView, StyleSheet, View } from 'react-native'
import { NameCard } from '../../../account/NameCard'
import { useSession } from '../../../account/session'
import { type Invitee, Invite as InviteService } from '../../../api/account'
import { formatDay, readTime } from '../../../format/times'
import { fmtT, useT } from '../../../i18n/i18n'
import { ErrorState, LoadState } from '../../../ui/EmptyState'
import { Screen } from '../../../ui/headers'
import { ItemRow, ruled } from '../../../ui/ItemRow'
import { Spinner } from '../../../ui/ScreenFrame'
import { Text } from '../../../ui/Text'
import { color, ff, S } from '../../../ui/theme'
import { answerOf, useLoad } from '../../../ui/useLoad'
import { useToday } from '../../../ui/useNow'
import { InvitationCard } from './InvitationCard'

/** The user's invitation link, and the friends who signed up with it. */
export function Invite() {
  const t = useT()
  const userId = useSession(({ user }) => user?.id)
  // Both loads take the same key, so they react alike when the user signs in or out.
  const key = userId ? '' : null
  const { load, retry } = useLoad(key, InviteService.me, 'invitation')
  const friends = useLoad(key, InviteService.invitees, 'invitees')
  // Until there is an answer, `shareUrl` is undefined, which makes the card offer to sign in.
  const { code = '', shareUrl, stats } = answerOf(load) ?? {}
  // A guest gets an empty list, and so the hint about inviting friends. For a signed-in user a
  // missing answer stays undefined, which shows a dash and the load state instead of a wrong 0.
  const invitees = userId ? answerOf(friends.load) : { list: [] }

  return (
    <Screen title={t('邀请好友')}>
      {userId && load.status === 'loading' ? (
        <Spinner />
      ) : (
        <ScrollView contentContainerStyle={{ padding: 16, paddingBottom: 40 }}>
          <NameCard style={{ margin: 0, marginBottom: 12 }} />
          {load.status === 'failed' ? (
            <ErrorState onRetry={retry} />
          ) : (
            <InvitationCard code={code} shareUrl={shareUrl} />
          )}
          <View style={[S.card, styles.stats]}>
            <Stat
              n={load.status === 'failed' ? '–' : (stats?.total ?? 0)}
              label={t('已邀请')}
              green
            />
            <Stat n={invitees ? (invitees.list ?? []).length : '–'} label={t('注册记录')} />
          </View>
          <Text style={S.label}>{t('邀请记录')}</Text>
          {invitees ? (
            <Invitees list={invitees.list} />
          ) : (
            <LoadState load={friends.load} onRetry={friends.retry} />
          )}
        </ScrollView>
      )}
    </Screen>
  )
}

/**
 * The dash means that the number is unknown, while 0 is a real count.
 */
const Stat = ({ n, label, green }: { n: number | '–'; label: string; green?: boolean }) => (
  <View style={{ flex: 1, alignItems: 'center', gap: 2 }}>
    <Text style={[styles.figure, green && { color: color.greenInk }]}>{n}</Text>
    <Text style={S.hint}>{label}</Text>
  </View>
)

/**
 * The default covers an answer without a list, which then looks like one with no invitees.
 */
function Invitees({ list = [] }: { list?: Invitee[] }) {
  const t = useT()
  const today = useToday()
  if (list.length === 0) {
    return (
      <View style={S.card}>
        <Text style={S.emptyText}>{t('还没邀请过好友 — 把链接发给朋友试试')}</Text>
      </View>
    )
  }
  // The rows have no id, so date and email together form the key. `S.rowLast` is spread after
  // `ruled` so that it can override it on the last row.
  return (
    <View style={[S.card, { paddingVertical: 2 }]}>
      {list.map(({ email = '', created_at }, index) => (
        <ItemRow
          key={`${created_at} ${email}`}
          title={email}
          about={fmtT(t('注册于 {date}'), {
            date: formatDay(new Date(readTime(created_at)), today),
          })}
          style={{ ...ruled, ...(index === list.length - 1 && S.rowLast) }}
        >
          <Text style={S.hint}>{t('已注册')}</Text>
        </ItemRow>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  stats: { flexDirection: 'row', justifyContent: 'space-evenly' },
  figure: { fontFamily: ff.display, fontSize: 26, color: color.text },
})
