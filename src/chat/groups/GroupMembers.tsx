/*
 * Lists the members of a group and lets those who may manage it add people or open a menu for a
 * member. The role in `detail` decides which controls appear. Adding goes through the contact
 * sheet and other changes through the member menu; both reload the group afterwards, so the list
 * shows what the service returns rather than a local edit.
 */
import { useState } from 'react'
import { type GroupMember, Im } from '../../api/im'
import type { UserBrief } from '../../api/social'
import { fmtT, useT } from '../../i18n/i18n'
import type { RouteParams } from '../../navigation/routes'
import { useParams } from '../../navigation/useParams'
import { ErrorState } from '../../ui/EmptyState'
import { HeaderIcon, Screen } from '../../ui/headers'
import { localizeMsg } from '../../ui/humanError'
import { Icon } from '../../ui/Icon'
import { List } from '../../ui/List'
import { Spinner } from '../../ui/ScreenFrame'
import { color } from '../../ui/theme'
import { toast } from '../../ui/toast'
import { useBusy } from '../../ui/useBusy'
import { PeopleScreen } from '../people/PeopleScreen'
import { PersonRow } from '../people/PersonRow'
import { canManageGroup, isGroupOwner } from '../store/groupRecords'
import { ContactPickSheet } from './ContactPickSheet'
import { INVITED } from './info/inviteResult'
import { MemberMenu } from './MemberMenu'
import { RolePill } from './RolePill'
import { useGroup } from './useGroup'

/** The members of a group. The owner and admins can add and remove people. */
export function GroupMembers() {
  const params = useParams('GroupMembers')
  return (
    <PeopleScreen withHeader title="群成员">
      <Members {...params} />
    </PeopleScreen>
  )
}

function Members({ convId, mode }: RouteParams['GroupMembers']) {
  const t = useT()
  const { detail, members, problem, reload } = useGroup(convId)
  // The mode counts on the first render only: 'add' opens the sheet at once, and a later change of
  // the mode doesn't open it again.
  const [isAdding, setIsAdding] = useState(mode === 'add')
  // The member whose menu is open, if there is one.
  const [selected, setSelected] = useState<GroupMember>()
  // Also passed to the list as `extraData`, because the rows depend on it and not just on the
  // members.
  const mayChange = canManageGroup(detail?.myRole)
  const { busy, run } = useBusy()

  // Called through `run`, with the text for a failure. If the request fails, the later steps are
  // skipped and the sheet stays open with its choice.
  async function add(people: UserBrief[]) {
    const memberUserIds = people.map(({ userId }) => userId)
    const { invited: n } = await Im.addMembers(convId, { memberUserIds })
    // When nobody was invited there is no toast, but the sheet closes all the same.
    if (n) toast(fmtT(t(INVITED), { n }), 4000)
    setIsAdding(false)
    // Not awaited, so adding counts as finished before the new list is there.
    void reload()
  }

  // Members are checked before `problem`, so an error doesn't replace a list that is present. The
  // spinner remains for the case with neither.
  return (
    <Screen
      title={members.length > 0 ? `${t('群成员')} · ${members.length}` : t('群成员')}
      right={
        mayChange && (
          <HeaderIcon icon="plus" label={t('添加成员')} onPress={() => setIsAdding(true)} />
        )
      }
    >
      {members.length > 0 ? (
        <List
          data={members}
          extraData={mayChange}
          keyExtractor={({ userId }) => String(userId)}
          renderItem={({ item }) => {
            // The owner's row has no menu for anyone. An admin does get one on the rows of other
            // admins, and `asOwner` tells the menu which kind of user opened it.
            const hasMenu = mayChange && item.userId !== detail?.ownerId
            return (
              <PersonRow
                person={item}
                mark={
                  <>
                    <RolePill member={item} />
                    {hasMenu && <Icon name="more" size={18} color={color.faint} />}
                  </>
                }
                onPress={hasMenu ? () => setSelected(item) : undefined}
              />
            )
          }}
        />
      ) : problem ? (
        <ErrorState text={localizeMsg(problem)} onRetry={reload} />
      ) : (
        <Spinner />
      )}
      {selected && (
        <MemberMenu
          convId={convId}
          member={selected}
          asOwner={isGroupOwner(detail?.myRole)}
          onClose={() => setSelected(undefined)}
          onDone={reload}
        />
      )}
      <ContactPickSheet
        followed
        visible={isAdding}
        title="添加成员"
        actionLabel="添加"
        excludeUserIds={members.map(({ userId }) => userId)}
        busy={busy}
        onClose={() => setIsAdding(false)}
        onPicked={(people) => run(() => add(people), '添加失败')}
      />
    </Screen>
  )
}
