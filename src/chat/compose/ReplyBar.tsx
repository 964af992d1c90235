/*
 * Shows whom and what the next text quotes, with a button to drop the quote. It holds no state:
 * the message comes from the caller, names come from the room, and the button only calls onClear.
 */
import { StyleSheet, View } from 'react-native'
import { fmtT, useT } from '../../i18n/i18n'
import { IconButton } from '../../ui/IconButton'
import { OneLine } from '../../ui/Text'
import { color, inRow, S } from '../../ui/theme'
import { previewText } from '../room/previewText'
import { type ChatMessage, previewOf } from '../store/records'
import type { RoomFacts } from './roomFacts'

type Props = { message: ChatMessage; room: RoomFacts; onClear: () => void }

/** The message that the next text will quote. */
export function ReplyBar({ message, room, onClear }: Props) {
  const t = useT()
  const { senderId, type } = message
  // The user's own messages show the word for "me". A sender without a name gets the general word
  // for a user in the line below.
  const name = senderId === room.myId ? t('我') : room.senderName(senderId)
  // Typed text is shown as it stands; for other types the preview goes through previewText with
  // the current translation.
  const preview = previewOf(message)

  return (
    <View style={styles.bar}>
      <View style={styles.words}>
        <OneLine style={styles.name}>{fmtT(t('引用 {name}'), { name: name || t('用户') })}</OneLine>
        <OneLine style={S.hint}>{type === 'text' ? preview : previewText(preview, t)}</OneLine>
      </View>
      <IconButton icon="close" label={t('取消引用')} onPress={onClear} />
    </View>
  )
}

/**
 * The coloured edge is set by start, not left, so it moves to the right in right-to-left
 * languages.
 */
const styles = StyleSheet.create({
  bar: {
    ...inRow,
    gap: 12,
    marginHorizontal: 12,
    marginTop: 8,
    paddingVertical: 6,
    paddingHorizontal: 10,
    borderStartWidth: 3,
    borderStartColor: color.primary,
    borderRadius: 8,
    backgroundColor: color.surface2,
  },
  words: { flex: 1 },
  name: { color: color.blueInk, fontSize: 12, fontWeight: '700' },
})
