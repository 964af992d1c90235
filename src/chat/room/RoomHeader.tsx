import { useNavigation } from '@react-navigation/native'
import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { BackButton } from '../../ui/BackButton'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { useTheme } from '../../ui/theme'
import { membersText } from './membersText'

type Props = {
  convId: number
  title?: string
  group: boolean
  memberCount?: number
  /** The other one of a direct chat is known, so there is something to set. */
  hasPeer: boolean
}

export function RoomHeader({ convId, title, group, memberCount, hasPeer }: Props) {
  const t = useT()
  const { color } = useTheme()
  const { goBack, navigate } = useNavigation()
  const openInfo = () => navigate('GroupInfo', { convId })

  return (
    <View style={[styles.header, { borderBottomColor: color.border }]}>
      <BackButton onPress={goBack} style={styles.side} />
      <Pressable
        disabled={!group}
        onPress={openInfo}
        role={group ? 'button' : undefined}
        style={styles.middle}
      >
        <Text role="heading" numberOfLines={1} style={[styles.title, { color: color.text }]}>
          {title || t('聊天')}
        </Text>
        {group && !!memberCount && (
          <Text numberOfLines={1} style={[styles.sub, { color: color.muted }]}>
            {membersText(t, memberCount)}
          </Text>
        )}
      </Pressable>
      <View style={[styles.side, { alignItems: 'flex-end' }]}>
        {(group || hasPeer) && (
          <Pressable
            role="button"
            aria-label={t(group ? '群聊信息' : '聊天设置')}
            hitSlop={10}
            onPress={() => (group ? openInfo() : navigate('ChatSettings', { convId }))}
          >
            <Icon name={group ? 'gear' : 'more'} size={22} />
          </Pressable>
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  header: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: 12,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  side: { width: 44, justifyContent: 'center' },
  middle: { flex: 1, alignItems: 'center', paddingVertical: 6 },
  title: { fontSize: 16.5, fontWeight: '700' },
  sub: { fontSize: 11.5, marginTop: 1 },
})
