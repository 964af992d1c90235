/*
 * Runs the input row of a chat and decides what it shows: the text field or the hold-to-talk
 * button, and below them at most one panel. The text lives in the drafts store under the room's
 * convId, where typing, emoji and sending all change it, while voice mode and the open panel are
 * local state. Sending trims the draft, empties it, hands the text and the quoted message to
 * sendText and then drops the quote. The sheets of useAttachments are mounted outside the
 * attachment panel, so they don't go away when it closes.
 */
import { useEffect, useRef, useState } from 'react'
import { Keyboard, StyleSheet, View } from 'react-native'
import { Im } from '../../api/im'
import { fmtT, useT } from '../../i18n/i18n'
import { autoGrow } from '../../platform/autoGrow'
import { Icon, type IconName } from '../../ui/Icon'
import { TextInput, type TextInputRef } from '../../ui/TextInput'
import { Touch } from '../../ui/Touch'
import { centred, color, disc } from '../../ui/theme'
import { toast } from '../../ui/toast'
import { useSingleTap } from '../../ui/useSingleTap'
import type { ChatMessage } from '../store/records'
import { AttachmentPanel } from './AttachmentPanel'
import { MAX_TEXT_LENGTH, setDraft, useDrafts } from './drafts'
import { EmojiPanel } from './EmojiPanel'
import { HoldToTalk } from './HoldToTalk'
import { ReplyBar } from './ReplyBar'
import type { RoomFacts } from './roomFacts'
import { sendText } from './sendText'
import { useAttachments } from './useAttachments'

type Props = {
  room: RoomFacts
  /** The message that the next text quotes. */
  reply: ChatMessage | null
  setReply: (message: ChatMessage | null) => void
}

/**
 * One value instead of two flags, so that both panels can't be open together; null means neither.
 */
type Panel = 'attachments' | 'emoji'

const TYPING_MS = 3000

/** The input area of a chat: text, emoji, voice messages and attachments. */
export function Composer({ room, reply, setReply }: Props) {
  const t = useT()
  const { convId } = room
  const draft = useDrafts((drafts) => drafts[convId]) ?? ''
  const [isVoice, setVoice] = useState(false)
  const [panel, setPanel] = useState<Panel | null>(null)
  // A ref, because the time of the last notice changes nothing on screen. Starting at zero lets
  // the first text send one at once.
  const lastNotice = useRef(0)
  const { entries, sheets } = useAttachments(room)
  const field = useRef<TextInputRef>(null)
  // The effect below depends on the id and not on the object, so a new version of the same message
  // doesn't take the focus again.
  const replyId = reply?.id
  // Replies are always texts.
  useEffect(() => {
    if (!replyId) return
    setVoice(false)
    // After voice mode the field isn't mounted yet and this does nothing; autoFocus then does the
    // work, as the field appears with a reply set.
    field.current?.focus()
  }, [replyId])

  function type(text: string) {
    // Stored with its outer spaces, since trimming here would swallow the space between two words
    // being typed.
    setDraft(convId, text)
    // A longer pasted text is cut off.
    if (text.length >= MAX_TEXT_LENGTH) {
      // The field's maxLength stops the text at the limit, so a cut shows up as a length equal to
      // it. A text that just fits gets the hint too.
      toast(fmtT(t('一条消息最多 {n} 字,请检查结尾'), { n: MAX_TEXT_LENGTH }), 4000)
    }
    const now = Date.now()
    // Blank text and changes within 3000 ms of the last notice stay silent: after a notice at
    // 10000, a change at 13000 sends nothing and one at 13001 does.
    if (!text.trim() || now - lastNotice.current <= TYPING_MS) return
    lastNotice.current = now
    Im.typing(convId).catch(() => {}) // the next notice repeats it
  }

  const send = useSingleTap(() => {
    const text = draft.trim()
    if (!text) return
    // Emptied without waiting for sendText, so the field is free for the next message while this
    // one is on its way.
    setDraft(convId, '')
    void sendText(room, text, reply, t('我'))
    setReply(null)
  })

  // Opens a panel, replaces the other one, or closes it if it is already open. Voice mode ends in
  // each case, so an emoji goes into a field that can be seen.
  const toggle = (next: Panel) => {
    setVoice(false)
    setPanel(panel === next ? null : next)
    // The keyboard makes room only for a panel that opens; focusing the field closes the panel in
    // turn.
    if (panel !== next) Keyboard.dismiss()
  }

  const addEmoji = (emoji: string) => {
    // Reads the store and not `draft`, so that quick taps each add to the latest text instead of
    // the one last rendered.
    const { [convId]: typed = '' } = useDrafts.getState()
    // An emoji is added whole or not at all. Length counts UTF-16 units, so 😀 needs two and is
    // left out when one remains.
    if (typed.length + emoji.length <= MAX_TEXT_LENGTH) setDraft(convId, typed + emoji)
  }

  return (
    <View style={styles.composer}>
      {reply && <ReplyBar message={reply} room={room} onClear={() => setReply(null)} />}
      <View style={styles.row}>
        <ToolButton
          name={isVoice ? 'keyboard' : 'mic'}
          label={isVoice ? t('键盘') : t('语音')}
          onPress={() => {
            setPanel(null)
            setVoice(!isVoice)
          }}
        />
        {isVoice ? (
          <HoldToTalk convId={convId} />
        ) : (
          <TextInput
            ref={field}
            multiline
            autoFocus={!!reply}
            testID="chat-input"
            value={draft}
            onChangeText={type}
            onFocus={() => setPanel(null)}
            maxLength={MAX_TEXT_LENGTH}
            placeholder={t('输入消息')}
            aria-label={t('输入消息')}
            style={[styles.field, autoGrow]}
          />
        )}
        <ToolButton
          name={panel === 'emoji' ? 'keyboard' : 'smile'}
          label={t('表情')}
          onPress={() => toggle('emoji')}
        />
        {draft.trim() ? (
          <Touch aria-label={t('发送')} onPress={send} style={styles.send}>
            <Icon name="send" size={19} color={color.onPrimary} />
          </Touch>
        ) : (
          <ToolButton
            name="plus"
            label={t('更多')}
            isOn={panel === 'attachments'}
            onPress={() => toggle('attachments')}
          />
        )}
      </View>
      {panel === 'emoji' && <EmojiPanel onPick={addEmoji} />}
      {panel === 'attachments' && (
        <AttachmentPanel
          entries={entries.map(({ onPress, ...entry }) => ({
            ...entry,
            // The panel doesn't close itself, so each entry's handler is wrapped to do that before
            // it runs.
            onPress: () => {
              setPanel(null)
              onPress()
            },
          }))}
        />
      )}
      {sheets}
    </View>
  )
}

type ButtonProps = { name: IconName; label: string; isOn?: boolean; onPress: () => void }

function ToolButton({ name, label, isOn, onPress }: ButtonProps) {
  return (
    <Touch aria-label={label} hitSlop={4} onPress={onPress} style={styles.button}>
      <Icon name={name} color={isOn ? color.primary : color.text} />
    </Touch>
  )
}

/**
 * With a line height of 22 and 18 of padding, one line gives the field its 40. It grows up to 132,
 * enough for five lines (128), and scrolls after that.
 */
const styles = StyleSheet.create({
  composer: { backgroundColor: color.surface, borderTopWidth: 1, borderTopColor: color.border },
  row: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: 4,
    paddingHorizontal: 8,
    paddingVertical: 8,
  },
  button: { ...centred, width: 38, height: 40 },
  field: {
    flex: 1,
    minHeight: 40,
    maxHeight: 132,
    paddingHorizontal: 14,
    paddingVertical: 9,
    borderRadius: 20,
    fontSize: 16,
    lineHeight: 22,
    color: color.text,
    backgroundColor: color.surface2,
  },
  send: { ...disc(38), margin: 1, backgroundColor: color.primaryH },
})
