/*
 * Shows the title bar of a conversation, with a second line and a button for its settings. The
 * second line shows the connection state first, then the member count of a group, then the handle.
 * Groups lead to their info screen from both the title and the button, direct chats to the chat
 * settings from the button alone.
 */
import { useNavigation } from '@react-navigation/native'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { HeaderIcon, SubHeader } from '../../ui/headers'
import { color } from '../../ui/theme'
import { useConnecting } from '../store/useConnecting'
import { membersText } from './membersText'

type Props = {
  convId: number
  title?: string
  group: boolean
  memberCount?: number
  /** True if the other person of a direct chat is known, so that there are settings. */
  hasPeer: boolean
  /** The other person's handle, which is unique: names and pictures can be copied. */
  handle?: string
}

export function RoomHeader({ convId, title, group, memberCount, hasPeer, handle }: Props) {
  const t = useT()
  const { navigate } = useNavigation()
  const isConnecting = useConnecting()
  const openInfo = () => navigate('GroupInfo', { convId })
  // A count of 0 or none gives undefined, so no member text is shown.
  const members = group && memberCount ? membersText(t, memberCount) : undefined
  const username = handle && title !== `@${handle}` ? `@${handle}` : undefined

  return (
    <View style={{ borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: color.border }}>
      <SubHeader
        title={title || t('聊天')}
        about={isConnecting ? t('连接中…') : (members ?? username)}
        onTitle={group ? openInfo : undefined}
        right={
          (group || hasPeer) && (
            <HeaderIcon
              icon={group ? 'gear' : 'more'}
              label={t(group ? '群聊信息' : '聊天设置')}
              onPress={() => (group ? openInfo() : navigate('ChatSettings', { convId }))}
            />
          )
        }
      />
    </View>
  )
}
