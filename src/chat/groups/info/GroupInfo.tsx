/*
 * Builds the info page of one group and holds the state of its dialogs and sheets. The
 * conversation id comes from the route, `useGroupSettings` supplies the details, and the page body
 * mounts once these exist. Rows either call `patch` directly or set `layer`, which decides what
 * opens over the page. Text edits, member actions, invitations and decided requests end in
 * `reload`, so the page shows their result. What a viewer sees depends on `myRole` and `joinMode`.
 */
import { useState } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import type { GroupDetail, GroupMember } from '../../../api/im'
import { fmtT, useT } from '../../../i18n/i18n'
import { useParams } from '../../../navigation/useParams'
import { useStack } from '../../../navigation/useStack'
import { copyText } from '../../../ui/copyText'
import { ErrorState } from '../../../ui/EmptyState'
import { localizeMsg } from '../../../ui/humanError'
import { LinkButton } from '../../../ui/LinkButton'
import { Row, Rows, SwitchRow } from '../../../ui/rows'
import { Spinner } from '../../../ui/ScreenFrame'
import { useBusy } from '../../../ui/useBusy'
import { TokenPickSheet } from '../../compose/TokenPickSheet'
import { PeopleScreen } from '../../people/PeopleScreen'
import { ActionRow, ClearRow, NoticeSwitches } from '../../people/settings/chatRows'
import { canInvite, canManageGroup, groupTokenText, isGroupOwner } from '../../store/groupRecords'
import { groupTokenOf } from '../groupTokenOf'
import { MemberMenu } from '../MemberMenu'
import { Administration } from './Administration'
import { GroupHead } from './GroupHead'
import { GroupQrCard } from './GroupQrCard'
import { type TextField, textOf } from './groupTexts'
import { InviteSheet } from './InviteSheet'
import { JoinModes } from './JoinModes'
import { JoinRequests } from './JoinRequests'
import { leaveGroup } from './leaveGroup'
import { MemberGrid } from './MemberGrid'
import { TextDialog } from './TextDialog'
import { useGroupSettings } from './useGroupSettings'

/** Details, members and settings of a group. */
export function GroupInfo() {
  const { convId } = useParams('GroupInfo')
  return (
    <PeopleScreen title="群聊信息">
      <Group convId={convId} />
    </PeopleScreen>
  )
}

/**
 * Picks between content, spinner and error, so that `Info` can rely on a loaded `detail`.
 */
function Group({ convId }: { convId: number }) {
  const settings = useGroupSettings(convId)
  const { detail, problem, reload } = settings
  // Details win over a problem: if both are set, the page stays up and the error isn't shown in
  // its place. Testing `problem` first would take away the page, with any dialog open on it.
  if (detail) return <Info convId={convId} detail={detail} settings={settings} />
  if (!problem) return <Spinner />
  return <ErrorState text={localizeMsg(problem)} onRetry={reload} />
}

/**
 * What is open above the page. One value instead of a flag for each dialog means that two can't be
 * open at once, and each kind carries just the data it needs, such as the member whose menu is
 * shown.
 */
type Layer =
  | { kind: 'text'; field: TextField }
  | { kind: 'member'; member: GroupMember }
  | { kind: 'qr' | 'invite' }
  /** `asGate`: the token will be required to join. */
  | { kind: 'token'; asGate?: boolean }

type InfoProps = {
  convId: number
  detail: GroupDetail
  settings: ReturnType<typeof useGroupSettings>
}

/**
 * The grid shows at most this many members, and the link to the full list appears if the group has
 * more than are visible. With 20 members and all of them loaded, 20 > min(20, 14) shows the link;
 * with 10 members and 10 loaded, 10 > 10 doesn't. With 10 members but 8 loaded, 10 > 8 shows it
 * again.
 */
const SHOWN_MEMBERS = 14

function Info({ convId, detail, settings }: InfoProps) {
  const t = useT()
  const navigation = useStack()
  const { navigate } = navigation
  // Runs the leave action, with a fallback text for a failure. The confirmation before it warns
  // that ownership moves to another member, but only if the viewer is the owner and `memberCount`
  // is above 1.
  const { run } = useBusy()
  const { members, patch, change, reload } = settings
  const [layer, setLayer] = useState<Layer>()
  // A missing `memberCount` counts as 0, which hides the link to all members. The other fields may
  // stay undefined: without a `code`, the rows for the group number and QR code are left out.
  const { code, joinMode, myRole, token, memberCount = 0 } = detail
  // Decides which rows can be pressed and whether the join, mute and administration parts are
  // rendered at all. Other viewers still see the texts and the token, but read-only.
  const isAdmin = canManageGroup(myRole)
  // True if the token sheet was opened because someone chose the token mode before a token and
  // minimum were set. The pick then sends the token and `joinMode: 'token'` in one patch, so the
  // mode isn't switched on without its token. Opened from the token row, the same sheet leaves
  // `joinMode` alone. The minimum is asked for in both the gate case and a group already in token
  // mode.
  const isGate = layer?.kind === 'token' && layer.asGate
  const close = () => setLayer(undefined)
  // Opens the dialog for one text. The caller must check the role: the rows for a member's own
  // card and remark are open to everybody, the group's texts to admins.
  const edit = (field: TextField) => setLayer({ kind: 'text', field })
  // Undefined if this viewer can't invite, which removes both the invite row and the invite cell
  // in the grid.
  const invite = canInvite(myRole, joinMode)
    ? () => setLayer({ kind: 'invite' as const })
    : undefined

  // Does nothing for viewers who aren't admins, nor for the owner's own entry. The grid can
  // therefore pass long presses here without a check.
  function openMenu(member: GroupMember) {
    if (isAdmin && member.userId !== detail.ownerId) setLayer({ kind: 'member', member })
  }

  function openMember(member: GroupMember) {
    // A profile is opened by handle, so a member without one gets the menu instead. For a viewer
    // who isn't an admin, such a tap has no effect.
    const { handle } = member
    if (handle) navigate('Profile', { handle, sourceConvId: convId })
    else openMenu(member)
  }

  return (
    <>
      <ScrollView contentContainerStyle={styles.page}>
        <GroupHead
          detail={detail}
          mayChange={isAdmin}
          patch={patch}
          onRename={() => edit('title')}
        />

        <Rows>
          <Row
            title={t('群简介')}
            value={detail.intro || t(isAdmin ? '点击添加简介' : '暂无简介')}
            onPress={isAdmin ? () => edit('intro') : undefined}
          />
          <Row
            title={t('群公告')}
            value={detail.announcement || t(isAdmin ? '点击编辑公告' : '暂无公告')}
            onPress={isAdmin ? () => edit('announcement') : undefined}
          />
          <Row
            title={t('群代币')}
            value={token ? groupTokenText(t, token) : t(isAdmin ? '点击设置' : '未设置')}
            onPress={isAdmin ? () => setLayer({ kind: 'token' }) : undefined}
          />
          {!!code && (
            <>
              <Row title={t('群号')} value={code} onPress={() => copyText(code, '已复制群号')} />
              <Row
                title={t('群二维码')}
                value={t('查看 · 邀请入群')}
                onPress={() => setLayer({ kind: 'qr' })}
              />
            </>
          )}
          {invite && (
            <Row title={t('邀请好友入群')} value={t(inviteHint(detail))} onPress={invite} />
          )}
        </Rows>

        <Rows>
          <Row
            title={t('我在本群的昵称')}
            value={detail.myCard || t('点击设置')}
            onPress={() => edit('card')}
          />
          <Row
            title={t('群聊备注')}
            value={detail.remark || t('点击设置')}
            onPress={() => edit('remark')}
          />
        </Rows>

        <Rows title={`${t('群成员')} · ${memberCount}`}>
          <MemberGrid
            members={members.slice(0, SHOWN_MEMBERS)}
            onPress={openMember}
            onLongPress={openMenu}
            onInvite={invite}
            onRemove={
              isAdmin ? () => navigate('GroupMembers', { convId, mode: 'remove' }) : undefined
            }
          />
          {memberCount > Math.min(members.length, SHOWN_MEMBERS) && (
            <LinkButton
              label={`${fmtT(t('查看全部 {n} 位成员'), { n: memberCount })} ›`}
              onPress={() => navigate('GroupMembers', { convId })}
            />
          )}
        </Rows>

        {isAdmin && (
          <>
            <JoinModes
              detail={detail}
              patch={patch}
              onNeedToken={() => setLayer({ kind: 'token', asGate: true })}
            />
            <JoinRequests convId={convId} onDecided={reload} />
          </>
        )}

        <Rows>
          <NoticeSwitches convId={convId} />
          {isAdmin && (
            <>
              <SwitchRow
                title={t('全员禁言')}
                note={t('开启后仅群主和管理员可发言')}
                value={detail.muteAll}
                onChange={(muteAll) => void patch({ muteAll })}
              />
              <SwitchRow
                title={t('禁止群内互加好友')}
                note={t('开启后普通成员不能把同群成员加为好友')}
                value={detail.forbidAdd}
                onChange={(forbidAdd) => void patch({ forbidAdd })}
              />
            </>
          )}
        </Rows>

        {isAdmin && (
          <Administration
            convId={convId}
            detail={detail}
            patch={patch}
            change={change}
            onEdit={edit}
          />
        )}
        <ClearRow
          convId={convId}
          ask={['清除聊天记录', '仅清除你本地看到的历史消息,不影响其他成员。确定?', '清除']}
        />
        <ActionRow
          isRed
          label="退出群聊"
          ask={[
            '退出群聊',
            isGroupOwner(myRole) && memberCount > 1
              ? '退出后将不再接收该群消息,群主会永久转给其他成员。确定?'
              : '退出后将不再接收该群消息。确定?',
            t('退出', '退出群聊'),
          ]}
          onPress={() => run(() => leaveGroup(convId, navigation), '操作失败')}
        />
      </ScrollView>

      {layer?.kind === 'text' && (
        <TextDialog
          convId={convId}
          field={layer.field}
          text={textOf(detail, layer.field)}
          onClose={close}
          onSaved={() => {
            // Runs only after the text is saved. The dialog goes first and the reload isn't
            // awaited, so a slow answer doesn't hold it open.
            close()
            // The dialog saves by itself and not through `patch`, so the page has to ask for the
            // details again.
            void reload()
          }}
        />
      )}
      {layer?.kind === 'member' && (
        <MemberMenu
          withMute
          convId={convId}
          member={layer.member}
          asOwner={isGroupOwner(myRole)}
          onClose={close}
          onDone={reload}
        />
      )}
      {layer?.kind === 'qr' && !!code && (
        <GroupQrCard detail={detail} code={code} onClose={close} />
      )}
      <InviteSheet
        convId={convId}
        visible={layer?.kind === 'invite'}
        joinMode={joinMode}
        code={code}
        memberIds={members.map(({ userId }) => userId)}
        onClose={close}
        onInvited={reload}
      />
      <TokenPickSheet
        visible={layer?.kind === 'token'}
        withMin={joinMode === 'token' || isGate}
        title="设置群代币"
        action="设为群代币"
        onClose={close}
        onPick={(picked) =>
          void patch({ token: groupTokenOf(picked), ...(isGate && { joinMode: 'token' }) })
        }
      />
    </>
  )
}

/** Returns a source text that says how invited friends join. */
function inviteHint({ myRole, joinMode }: GroupDetail): string {
  // Must stay the first test. An admin of a token group would otherwise match the next line and
  // read that friends are added directly. An admin of an 'apply' group does get that text, while
  // an ordinary member there is told that an admin has to approve. Any other mode, or none, ends
  // in the neutral text.
  if (joinMode === 'token') return '选好友邀请进群'
  if (canManageGroup(myRole) || joinMode === 'public') return '选好友直接拉进群'
  return joinMode === 'apply' ? '邀请后需管理员审核' : '选好友邀请进群'
}

const styles = StyleSheet.create({
  page: { padding: 16, paddingBottom: 40 },
})
