/*
 * Shows a menu over the chat list, with entries that go to another screen or start the scanner.
 * Each entry closes the menu before it acts. The parent owns the visibility, so the menu
 * disappears only when onClose changes it there.
 */
import { useNavigation } from '@react-navigation/native'
import { Pressable, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useT } from '../../i18n/i18n'
import { Modal } from '../../platform/Modal'
import { CountBadge } from '../../ui/CountBadge'
import { Icon, type IconName } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { color, inRow } from '../../ui/theme'
import { useChat } from '../store/useChat'

/**
 * onScan is called CLOSED_MS after onClose, not together with it.
 */
type Props = { visible: boolean; onClose: () => void; onScan: () => void }

/** By then the menu has closed, so that the scanner can open. */
const CLOSED_MS = 120

/** The menu behind the "+" above the chats. */
export function ListMenu({ visible, onClose, onScan }: Props) {
  const { navigate } = useNavigation()
  // The inset is added to the menu's offset, to keep it clear of the status bar: with an inset of
  // 44 it starts at 94.
  const { top } = useSafeAreaInsets()
  const friendRequests = useChat((chat) => chat.friendReqCount)
  // Builds the press handler of an entry. The order matters, because onClose may clear the same
  // state that the action sets.
  const after = (action: () => unknown) => () => {
    onClose()
    action()
  }

  // The backdrop comes first and so lies beneath the menu: a press beside the menu closes it,
  // while a press on an entry does not reach the backdrop.
  return (
    <Modal visible={visible} transparent animationType="fade" onRequestClose={onClose}>
      <Pressable tabIndex={-1} onPress={onClose} style={styles.backdrop} />
      <View role="menu" style={[styles.menu, { top: top + 50 }]}>
        <Item label="发起群聊" icon="user-plus" onPress={after(() => navigate('GroupCreate'))} />
        <Item label="发现群聊" icon="compass" onPress={after(() => navigate('GroupDiscover'))} />
        <Item
          label="加好友"
          icon="user"
          count={friendRequests}
          onPress={after(() => navigate('AddFriends'))}
        />
        <Item label="扫一扫" icon="scan" onPress={after(() => setTimeout(onScan, CLOSED_MS))} />
      </View>
    </Modal>
  )
}

type ItemProps = { label: string; icon: IconName; count?: number; onPress: () => void }

/**
 * Takes the label as a source text and translates it here. Entries without a count pass 0 to the
 * badge.
 */
function Item({ label, icon, count = 0, onPress }: ItemProps) {
  const t = useT()
  return (
    <Pressable role="menuitem" onPress={onPress} style={styles.item}>
      <Icon name={icon} size={19} color={color.text} />
      <Text style={styles.label}>{t(label)}</Text>
      <CountBadge count={count} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(8,16,32,0.18)' },
  menu: {
    position: 'absolute',
    end: 12,
    minWidth: 176,
    paddingVertical: 6,
    borderRadius: 14,
    backgroundColor: color.surface,
    boxShadow: '0 8px 28px rgba(8,16,32,0.22)',
  },
  item: { ...inRow, gap: 12, paddingHorizontal: 16, paddingVertical: 13 },
  label: { flexShrink: 1, fontSize: 15, color: color.text },
})
