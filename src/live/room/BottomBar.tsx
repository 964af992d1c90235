/*
 * Lays out the bottom bar of a room and switches it between two forms, depending on whether the
 * input field has the focus. While the user writes, the extra buttons and the raised-hands button
 * are unmounted, which gives the field their space. The text lives in the store as `draft`: each
 * change goes out through `write` and comes back as the field's value, and `send` takes no text
 * from here.
 */
import { type ReactNode, type Ref, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { TextInput, type TextInputRef } from '../../ui/TextInput'
import { Touch } from '../../ui/Touch'
import { centred, color, ff, inRow } from '../../ui/theme'
import { useSingleTap } from '../../ui/useSingleTap'
import { isManagerRole } from '../store/records'
import { LiveGlyph } from '../ui/LiveGlyph'
import { useLive } from '../useLive'
import { BarButton } from './BarButton'
import { MicControls } from './MicControls'
import { useAttempt } from './useAttempt'

type Props = {
  /**
   * Handed to the input field, so that the owner of the bar can control it, for example to focus
   * it.
   */
  inputRef: Ref<TextInputRef>
  /**
   * Called by the raised-hands button, which only managers see.
   */
  onHands: () => void
  /** More buttons, before the input field. */
  children?: ReactNode
}

/** The microphone, the input field and more buttons. */
export function BottomBar({ inputRef, onHands, children }: Props) {
  // The send button depends on the focus or on visible text. After "hi" and a loss of focus it
  // stays, so the text can still be sent; after spaces alone it goes, because they are trimmed for
  // this check.
  const t = useT()
  const attempt = useAttempt()
  const typed = useLive((live) => live.draft)
  const [isWriting, setWriting] = useState(false)
  const isMuted = useLive((live) => live.iChatMuted)
  const isManager = useLive(({ myRole }) => isManagerRole(myRole))
  // While the chat is muted, the reason replaces the typed text, which comes back later.
  const shown = isMuted ? '' : typed
  // Actions are read without a subscription, since they are only called and never shown.
  const { write, send } = useLive.getState()
  // The return key and the send button share this one wrapped function, so the tap guard sees both
  // as the same action. The field submits without losing its focus, so the bar keeps its writing
  // form after a message.
  const sendOnce = useSingleTap(() => void attempt(send()))

  return (
    <View style={styles.bar}>
      <MicControls isWriting={isWriting} />
      {!isWriting && children}
      <TextInput
        ref={inputRef}
        testID="room-input"
        value={shown}
        onChangeText={write}
        onFocus={() => setWriting(true)}
        onBlur={() => setWriting(false)}
        onSubmitEditing={sendOnce}
        submitBehavior="submit"
        returnKeyType="send"
        maxLength={1000}
        editable={!isMuted}
        placeholder={t(isMuted ? '你已被禁言' : '说点什么…')}
        placeholderTextColor="rgba(255,255,255,0.6)"
        style={styles.field}
      />
      {isManager && !isWriting && <HandsButton onPress={onHands} />}
      {/* Hidden until the user writes, to leave space for the input field. */}
      {(isWriting || !!shown.trim()) && (
        <Touch onPress={sendOnce} style={styles.send}>
          <Text style={styles.sendText}>{t('发送')}</Text>
        </Touch>
      )}
    </View>
  )
}

/**
 * Subscribes to the number of raised hands by itself, so a new hand renders this button and not
 * the input field. With no hands the button stays, but without its highlight and badge.
 */
function HandsButton({ onPress }: { onPress: () => void }) {
  const t = useT()
  const count = useLive(({ hands }) => hands.length)
  return (
    <View>
      <BarButton label={t('举手申请')} active={count > 0} onPress={onPress}>
        <LiveGlyph name="hand" size={20} />
      </BarButton>
      {count > 0 && (
        <View style={styles.badge}>
          <Text style={styles.badgeText}>{count}</Text>
        </View>
      )}
    </View>
  )
}

/**
 * `minWidth: 0` lets the field shrink between the buttons. The badge is a circle for one digit, as
 * its radius is half its height of 18, and widens to a pill for more. It overlaps the button, so
 * it lets touches through.
 */
const styles = StyleSheet.create({
  bar: { ...inRow, gap: 6, paddingHorizontal: 10, paddingTop: 8, paddingBottom: 10 },
  field: {
    flex: 1,
    minWidth: 0,
    height: 40,
    paddingHorizontal: 10,
    borderRadius: 20,
    fontSize: 14,
    color: '#fff',
    backgroundColor: 'rgba(0,0,0,0.34)',
  },
  send: {
    height: 40,
    justifyContent: 'center',
    paddingHorizontal: 12,
    borderRadius: 20,
    backgroundColor: color.primaryH,
  },
  sendText: { fontFamily: ff.bodySemi, fontSize: 14, color: '#fff' },
  badge: {
    ...centred,
    position: 'absolute',
    top: -5,
    end: -5,
    minWidth: 18,
    height: 18,
    paddingHorizontal: 4,
    borderRadius: 9,
    backgroundColor: color.redInk,
    pointerEvents: 'none',
  },
  badgeText: { fontFamily: ff.bodySemi, fontSize: 11, color: '#fff' },
})
