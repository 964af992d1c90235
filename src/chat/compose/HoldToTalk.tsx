/*
 * Ties a press to the voice recorder: pressing in starts it, letting go stops it, and the
 * recorder's callback sends the result to the chat. The recording flag from the hook, not the
 * touch itself, switches the colours and the words.
 */
import { StyleSheet } from 'react-native'
import { useT } from '../../i18n/i18n'
import { OneLine } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred, color } from '../../ui/theme'
import { useChat } from '../store/useChat'
import { useVoiceRecorder } from '../voice/useVoiceRecorder'

/** Records a voice message while it is held, and sends it when released. */
export function HoldToTalk({ convId }: { convId: number }) {
  const t = useT()
  const { recording, start, stop } = useVoiceRecorder((uri, durationMs) => {
    // Reads the store at the moment of sending without subscribing, so changes in the chat don't
    // render the button again during a recording.
    void useChat.getState().sendVoice(convId, uri, durationMs)
  })
  return (
    <Touch
      testID="hold-to-talk"
      onPressIn={() => void start()}
      onPressOut={() => void stop()}
      style={[styles.button, recording && styles.recording]}
    >
      <OneLine style={[styles.label, recording && styles.recordingLabel]}>
        {recording ? t('松开 发送 · 录音中…') : t('按住 说话')}
      </OneLine>
    </Touch>
  )
}

/**
 * The height of 40 equals the smallest height of the text field it replaces. Text selection is off
 * because a long press would otherwise mark the label.
 */
const styles = StyleSheet.create({
  button: {
    ...centred,
    flex: 1,
    height: 40,
    borderRadius: 20,
    paddingHorizontal: 12,
    backgroundColor: color.surface2,
    userSelect: 'none',
  },
  recording: { backgroundColor: color.primaryH },
  label: { color: color.text, fontSize: 15, fontWeight: '600' },
  recordingLabel: { color: color.onPrimary },
})
