/*
 * Offers copy, forward and delete for the selected messages of a room. The selection itself
 * belongs to `actions`; this bar only matches it against the loaded messages and derives the count
 * and the disabled buttons from the result. Each action then narrows that list to the messages it
 * may handle.
 */
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { copyText } from '../../ui/copyText'
import { askToConfirm, showMessage } from '../../ui/dialogs'
import { Icon, type IconName } from '../../ui/Icon'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred, color, inRow, S } from '../../ui/theme'
import type { RoomFacts } from '../compose/roomFacts'
import { previewText } from '../room/previewText'
import { previewOf } from '../store/records'
import { useChat } from '../store/useChat'
import { canForward, canRecall } from './menuItems'
import { recallMessages } from './recallAndReport'
import type { MessageActions } from './useMessageActions'

/** Replaces the composer while messages are selected. */
export function SelectionBar({ room, actions }: { room: RoomFacts; actions: MessageActions }) {
  const t = useT()
  const forwardLabel = t('转发', '转发消息')
  const loaded = useChat((state) => state.msgs[room.convId])
  // Filtering the loaded list keeps the order of the conversation, whatever the order of
  // selection. A room that has not loaded yields an empty list, which disables all three buttons.
  const selected = loaded?.filter(actions.isSelected) ?? []

  const copy = () => {
    // Each message becomes one preview text, so pictures and other types also contribute a line.
    void copyText(selected.map((message) => previewText(previewOf(message), t)).join('\n'))
    actions.endSelection()
  }

  const forward = () => {
    // Messages that cannot be forwarded are left out silently: of three selected with one
    // unsuitable, two go to the sheet. The selection stays for now, so closing the sheet without
    // sending keeps it.
    const messages = selected.filter(canForward)
    if (messages.length) actions.setForwarding(messages)
    else void showMessage('所选消息无法转发')
  }

  async function remove() {
    // The age is judged at the press and not when the message was selected, since the time to
    // recall may have run out in between. Messages of other people drop out here too.
    const ownMessages = selected.filter((message) => canRecall(message, room.myId, Date.now()))
    if (ownMessages.length === 0) return void showMessage('无法删除', '只能撤回自己 2 分钟内的消息')
    // One question covers the whole batch, and the line about the refund is added only if a red
    // packet is among the messages.
    const lines = [t('将撤回所选的你自己的消息,确定?')]
    // Recalling its card ends a red packet.
    if (ownMessages.some(({ type }) => type === 'redpacket')) {
      lines.push(t('未被领取的部分会退回你的「我的红包」余额,已领取的不受影响。'))
    }
    const isConfirmed = await askToConfirm(t('删除'), lines.join('\n'), t('删除'), {
      style: 'destructive',
    })
    // A refusal leaves the selection as it was.
    if (!isConfirmed) return
    // Not awaited, so the bar closes at once while the recall goes on.
    void recallMessages(ownMessages)
    actions.endSelection()
  }

  const isEmpty = selected.length === 0
  return (
    <View style={styles.bar}>
      <View style={styles.start}>
        <Touch hitSlop={8} onPress={actions.endSelection}>
          <Text style={styles.cancel}>{t('取消')}</Text>
        </Touch>
        <OneLine style={S.small}>{`${t('已选')} ${selected.length}`}</OneLine>
      </View>
      <BarButton icon="copy" label={t('复制')} disabled={isEmpty} onPress={copy} />
      <BarButton icon="share" label={forwardLabel} disabled={isEmpty} onPress={forward} />
      <BarButton icon="close" label={t('删除')} disabled={isEmpty} onPress={remove} isRed />
    </View>
  )
}

type ButtonProps = {
  icon: IconName
  label: string
  disabled: boolean
  onPress: () => void
  isRed?: boolean
}

function BarButton({ icon, label, disabled, onPress, isRed }: ButtonProps) {
  // Disabled wins over red, so the delete button looks inactive while nothing is selected.
  const ink = disabled ? color.muted : isRed ? color.redInk : color.text
  return (
    <Touch disabled={disabled} onPress={onPress} style={styles.button}>
      <Icon name={icon} size={20} color={ink} />
      <OneLine style={[styles.label, { color: ink }]}>{label}</OneLine>
    </Touch>
  )
}

/**
 * The start part takes all free width, which keeps the buttons together at the far end.
 */
const styles = StyleSheet.create({
  bar: {
    ...inRow,
    gap: 8,
    paddingVertical: 8,
    paddingHorizontal: 14,
    backgroundColor: color.surface,
    borderTopWidth: 1,
    borderTopColor: color.border,
  },
  start: { flex: 1, alignItems: 'flex-start', gap: 2 },
  cancel: { color: color.blueInk, fontSize: 15, fontWeight: '600' },
  button: { ...centred, minWidth: 62, height: 44, gap: 3 },
  label: { fontSize: 11 },
})
