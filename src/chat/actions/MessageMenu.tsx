/*
 * Shows the actions for one pressed message as tiles, four to a row. `menuItems` decides which
 * tiles appear, ITEMS gives their look and the `run` table in Popup gives their effect. A chosen
 * tile first closes the menu and acts after a short delay, since several actions open a dialog or
 * sheet of their own.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useT } from '../../i18n/i18n'
import { Modal } from '../../platform/Modal'
import { copyText } from '../../ui/copyText'
import { askToConfirm } from '../../ui/dialogs'
import { Icon, type IconName } from '../../ui/Icon'
import { TileLabel } from '../../ui/TileLabel'
import { centred, color } from '../../ui/theme'
import { useNow } from '../../ui/useNow'
import type { RoomFacts } from '../compose/roomFacts'
import { bodyFields } from '../store/bodyFields'
import type { ChatMessage } from '../store/records'
import { useChat } from '../store/useChat'
import { saveToAlbum } from './files'
import { type MenuItem, menuItems } from './menuItems'
import { recallMessages, reportMessage } from './recallAndReport'
import type { MessageActions } from './useMessageActions'

/**
 * Labels are source texts that are translated when drawn. The Record type demands an entry for
 * every MenuItem, here as well as in `run`.
 */
const ITEMS: Record<MenuItem, { label: string; icon: IconName; isRed?: boolean }> = {
  copy: { label: '复制', icon: 'copy' },
  save: { label: '保存到相册', icon: 'receive' },
  quote: { label: '引用', icon: 'comment' },
  forward: { label: '转发', icon: 'share' },
  select: { label: '多选', icon: 'check' },
  recall: { label: '撤回', icon: 'history', isRed: true },
  remove: { label: '删除消息', icon: 'close', isRed: true },
  report: { label: '举报', icon: 'flag' },
}

/**
 * Height of one tile. The placement and the styles share it, so the computed menu height follows a
 * change.
 */
const ROW = 64

/** Returns the top of the menu, so that it is above the finger. */
function menuTop(pressY = 300, items: number, safeTop: number): number {
  // The 28 covers the popup's padding of 8 above and below, plus a gap of 12 to the finger. Six
  // items need two rows, so the height is 2 * 64 + 28 = 156.
  const height = Math.ceil(items / 4) * ROW + 28
  // With a height of 156 and a safe top of 47, a press at 500 gives 344. A press at 100 would give
  // -56 and is held at 55, just under the safe area. The result never exceeds 640.
  return Math.min(640, Math.max(safeTop + 8, pressY - height))
}

/** Time until the menu has closed, so that another modal can open. */
const CLOSED_MS = 120

export function MessageMenu({ room, actions }: { room: RoomFacts; actions: MessageActions }) {
  const { menu, closeMenu } = actions
  // Popup is mounted only while a message is pressed, so its hooks run with a real message and
  // each opening starts afresh.
  return (
    <Modal visible={menu !== null} transparent animationType="fade" onRequestClose={closeMenu}>
      {menu && <Popup {...menu} room={room} actions={actions} />}
    </Modal>
  )
}

type PopupProps = {
  message: ChatMessage
  pageY?: number
  room: RoomFacts
  actions: MessageActions
}

function Popup({ message, pageY, room, actions }: PopupProps) {
  const t = useT()
  const { top } = useSafeAreaInsets()
  const forwardLabel = t('转发', '转发消息')
  // Passes the current time because the right to recall a message depends on its age.
  const items = menuItems(message, room, useNow())

  const run: Record<MenuItem, () => void> = {
    copy: () => void copyText(message.body ?? ''),
    save: () => {
      // A body without a URL makes this tile do nothing.
      const { url } = bodyFields<'image' | 'video'>(message)
      if (url) void saveToAlbum(url, message.type === 'video' ? 'video' : 'image')
    },
    quote: () => actions.setReply(message),
    forward: () => actions.setForwarding([message]),
    select: () => actions.toggle(message),
    recall: () => void recall(),
    // A message without an id has no server copy to recall, so it is dropped from the local store
    // by its client id. Otherwise it is recalled, which also serves group admins who remove the
    // message of another member.
    remove: () =>
      message.id === undefined
        ? useChat.getState().discard(message.convId, message.clientMsgId)
        : void recallMessages([message]),
    report: () => reportMessage(message),
  }

  async function recall() {
    // Recalling its card ends a red packet.
    const text = t('未被领取的部分会退回你的「我的红包」余额,已领取的不受影响。')
    const confirmEnd = () =>
      askToConfirm(t('提前结束红包'), text, t('结束并退回'), { style: 'destructive' })
    // Other message types skip the question and are recalled at once. A red packet goes on only
    // after a yes.
    if (message.type !== 'redpacket' || (await confirmEnd())) await recallMessages([message])
  }

  const choose = (item: MenuItem) => {
    actions.closeMenu()
    // Popup unmounts when the menu closes, yet the timer still fires. The actions therefore work
    // from the message captured here and must not rely on state inside Popup.
    setTimeout(run[item], CLOSED_MS)
  }

  return (
    <View style={styles.layer}>
      <Pressable style={styles.backdrop} onPress={actions.closeMenu} tabIndex={-1} />
      <View role="menu" style={[styles.popup, { top: menuTop(pageY, items.length, top) }]}>
        {items.map((item) => {
          const { label, icon, isRed } = ITEMS[item]
          const ink = isRed ? color.redInk : color.text
          return (
            <Pressable
              key={item}
              role="menuitem"
              testID={`message-${item}`}
              onPress={() => choose(item)}
              style={({ pressed }) => [styles.item, pressed && styles.pressed]}
            >
              <Icon name={icon} size={20} color={ink} />
              <TileLabel
                text={item === 'forward' ? forwardLabel : t(label)}
                style={[styles.label, { color: ink }]}
              />
            </Pressable>
          )
        })}
      </View>
    </View>
  )
}

/**
 * The popup's maximum width is four tiles of 80 plus its padding of 8 on both sides, 336 in all.
 * The 25% item width must agree with the division by 4 in `menuTop`. The negative margin of the
 * backdrop cancels the layer's margin, so the shade reaches the screen edges.
 */
const styles = StyleSheet.create({
  layer: { flex: 1, alignItems: 'center', marginHorizontal: 8 },
  backdrop: {
    ...StyleSheet.absoluteFill,
    marginHorizontal: -8,
    backgroundColor: 'rgba(8,16,32,0.18)',
  },
  popup: {
    position: 'absolute',
    width: '100%',
    maxWidth: 4 * 80 + 16,
    flexDirection: 'row',
    flexWrap: 'wrap',
    padding: 8,
    borderRadius: 14,
    backgroundColor: color.surface,
    boxShadow: '0 8px 28px rgba(8,16,32,0.22)',
  },
  item: { ...centred, width: '25%', height: ROW, gap: 5, borderRadius: 10, paddingHorizontal: 3 },
  pressed: { backgroundColor: color.surface2 },
  label: { width: '100%', fontSize: 12, lineHeight: 14, textAlign: 'center' },
})
