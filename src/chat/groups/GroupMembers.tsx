import { FlashList } from '@shopify/flash-list'
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import type { GroupMember } from '../../api/im'
import type { RouteParams } from '../../app/routes'
import { Spinner } from '../../app/ScreenFrame'
import { useT } from '../../i18n/i18n'
import { FeedNote } from '../../social/feed/FeedNote'
import { HeaderIcon } from '../../social/kit/HeaderIcon'
import { SubHeader } from '../../social/kit/SubHeader'
import { localizeMsg } from '../../ui/humanError'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { type Palette, S, useTheme, useThemedStyles } from '../../ui/theme'
import { OwnScreen } from '../people/OwnScreen'
import { ChatAvatar } from '../room/ChatAvatar'
import { isGroupOwner, runsGroup } from '../store/groupRecords'
import { AddMembersSheet } from './AddMembersSheet'
import { MemberMenu } from './MemberMenu'
import { personName } from './personName'
import { RolePill } from './RolePill'
import { useGroup } from './useGroup'

type Props = { route: { params: RouteParams['GroupMembers'] } }

/** Everybody in a group. Owner and admins add and remove people here. */
export function GroupMembers({ route: { params } }: Props) {
  return (
    <OwnScreen withHeader title="群成员">
      <Members {...params} />
    </OwnScreen>
  )
}

function Members({ convId, mode }: RouteParams['GroupMembers']) {
  const t = useT()
  const { detail, members, problem, reload } = useGroup(convId)
  const [isAdding, setIsAdding] = useState(mode === 'add')
  const [selected, setSelected] = useState<GroupMember>()
  const mayChange = runsGroup(detail?.myRole)

  return (
    <View style={S.screen}>
      <SubHeader
        title={members.length > 0 ? `${t('群成员')} · ${members.length}` : t('群成员')}
        right={
          mayChange && (
            <HeaderIcon icon="plus" label={t('添加成员')} onPress={() => setIsAdding(true)} />
          )
        }
      />
      {members.length > 0 ? (
        <FlashList
          data={members}
          extraData={mayChange}
          keyExtractor={({ userId }) => String(userId)}
          renderItem={({ item }) => (
            <MemberRow
              member={item}
              onPress={
                mayChange && item.userId !== detail?.ownerId ? () => setSelected(item) : undefined
              }
            />
          )}
        />
      ) : problem ? (
        <FeedNote text={localizeMsg(problem)} action={t('重试')} onPress={reload} />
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
      <AddMembersSheet
        convId={convId}
        visible={isAdding}
        memberIds={new Set(members.map(({ userId }) => userId))}
        onClose={() => setIsAdding(false)}
        onAdded={() => {
          setIsAdding(false)
          void reload()
        }}
      />
    </View>
  )
}

function MemberRow({ member, onPress }: { member: GroupMember; onPress?: () => void }) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  const { color } = useTheme()
  const name = personName(member) || t('用户')

  return (
    <Pressable
      role={onPress && 'button'}
      aria-label={name}
      disabled={!onPress}
      onPress={onPress}
      style={styles.row}
    >
      <ChatAvatar size={44} name={name} url={member.avatarUrl} />
      <View style={{ flex: 1 }}>
        <Text numberOfLines={1} style={styles.name}>
          {name}
        </Text>
        {!!member.displayName && !!member.handle && (
          <Text numberOfLines={1} style={styles.handle}>
            @{member.handle}
          </Text>
        )}
      </View>
      <RolePill member={member} />
      {onPress && <Icon name="more" size={18} color={color.faint} />}
    </Pressable>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    row: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      paddingHorizontal: 16,
      paddingVertical: 10,
    },
    name: { fontSize: 15, fontWeight: '600', color: color.text },
    handle: { marginTop: 1, fontSize: 12.5, color: color.muted },
  })
