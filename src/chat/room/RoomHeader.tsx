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
  /** The other one of a direct chat is known, so there is something to set. */
  hasPeer: boolean
  /** Of the other one: anybody can take a friend's name and picture. */
  handle?: string
}

export function RoomHeader({ convId, title, group, memberCount, hasPeer, handle }: Props) {
  const t = useT()
  const { navigate } = useNavigation()
  const isConnecting = useConnecting()
  const openInfo = () => navigate('GroupInfo', { convId })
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
