/*
 * Draws a row of three shortcut tiles that lead to adding friends, discovering groups and the
 * user's QR code. QuickEntries reads the number of friend requests from the chat store and hands
 * it to the first tile alone. Entry draws a tile from its props and translates the label itself,
 * so labels must be passed as source texts.
 */
import { useNavigation } from '@react-navigation/native'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { CountBadge } from '../../ui/CountBadge'
import { Icon, type IconName } from '../../ui/Icon'
import { TileLabel } from '../../ui/TileLabel'
import { Touch } from '../../ui/Touch'
import { color, square } from '../../ui/theme'
import { useChat } from '../store/useChat'

/** Shortcuts to people and groups, above the chats of the Social tab. */
export function QuickEntries() {
  const { navigate } = useNavigation()
  const friendRequests = useChat((chat) => chat.friendReqCount)
  return (
    <View style={styles.row}>
      <Entry
        label="添加朋友"
        icon="user-plus"
        count={friendRequests}
        onPress={() => navigate('AddFriends')}
      />
      <Entry label="发现群聊" icon="compass" onPress={() => navigate('GroupDiscover')} />
      <Entry label="我的二维码" icon="qr" onPress={() => navigate('MyQrCode')} />
    </View>
  )
}

type Props = { label: string; icon: IconName; count?: number; onPress: () => void }

/**
 * Without a count, as on two of the tiles, the badge gets 0.
 */
function Entry({ label, icon, count = 0, onPress }: Props) {
  const t = useT()
  return (
    <Touch onPress={onPress} style={styles.entry}>
      <View style={styles.icon}>
        <Icon name={icon} size={21} color={color.primary} />
        <View style={styles.badge}>
          <CountBadge count={count} />
        </View>
      </View>
      <TileLabel text={t(label)} style={styles.label} />
    </Touch>
  )
}

/**
 * The badge is positioned absolutely, so its size never shifts the icon. The negative offsets let
 * it hang over the corner, and `end` follows the writing direction.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', paddingHorizontal: 12, paddingTop: 12, paddingBottom: 8 },
  entry: { flex: 1, alignItems: 'center', gap: 6, paddingHorizontal: 4 },
  icon: { ...square(44), borderRadius: 14, backgroundColor: color.primaryTint },
  badge: { position: 'absolute', top: -6, end: -8 },
  label: { fontSize: 12, textAlign: 'center', color: color.text },
})
