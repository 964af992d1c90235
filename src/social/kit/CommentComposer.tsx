/*
 * Provides a growing comment field with a send button. The text lives in the shared drafts under
 * `about` rather than in the component, so it outlasts an unmount. A press checks the login and
 * runs send, which hands the trimmed comment and a client id to onSubmit and then takes the sent
 * part out of the draft.
 */
import type { Ref } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { requireLogin } from '../../account/requireLogin'
import { setDraft, useDrafts } from '../../chat/compose/drafts'
import { useT } from '../../i18n/i18n'
import { autoGrow } from '../../platform/autoGrow'
import { humanError } from '../../ui/humanError'
import { Text } from '../../ui/Text'
import { TextInput, type TextInputRef } from '../../ui/TextInput'
import { Touch } from '../../ui/Touch'
import { centred, color } from '../../ui/theme'
import { toast } from '../../ui/toast'
import { useBusy } from '../../ui/useBusy'
import { withIdempotencyKey } from './withIdempotencyKey'

type Props = {
  /** Identifies the post or signal. */
  about: string
  /** Lets the screen focus the field. */
  inputRef?: Ref<TextInputRef>
  /** If this fails, an error is shown and the text stays. */
  onSubmit: (text: string, clientId: string) => Promise<void>
}

/** The comment field below a post or signal. */
export function CommentComposer({ about, inputRef, onSubmit }: Props) {
  const t = useT()
  // Selects one draft, so that typing elsewhere doesn't render this field again.
  const text = useDrafts((drafts) => drafts[about]) ?? ''
  const { busy: sending, run } = useBusy()
  const comment = text.trim()
  // Text of nothing but spaces counts as empty.
  const off = !comment || sending

  // Here `text` and `comment` keep the values of the render in which the button was pressed, even
  // if the user types on during the request.
  async function send() {
    try {
      await withIdempotencyKey(about, comment, (clientId) => onSubmit(comment, clientId))
      // Keep the text that was typed during the request.
      const { [about]: now = '' } = useDrafts.getState()
      // If 'Nice' was sent and the field now reads 'Nice and more', the draft becomes 'and more'.
      // If the beginning was edited meanwhile, the draft stays whole. The comparison needs the
      // untrimmed text, because that is what the draft holds.
      if (now.startsWith(text)) setDraft(about, now.slice(text.length).trimStart())
    } catch (error) {
      // The draft is changed only after a successful submit, so a failure leaves it untouched for
      // another try.
      toast(humanError(error))
    }
  }

  // Only the button is disabled during a request; the field stays editable, which is why send has
  // to read the draft again afterwards.
  return (
    <View style={styles.bar}>
      <TextInput
        ref={inputRef}
        multiline
        maxLength={600}
        value={text}
        onChangeText={(typed) => setDraft(about, typed)}
        placeholder={t('写评论…')}
        aria-label={t('写评论…')}
        style={[styles.input, autoGrow]}
      />
      <Touch
        disabled={off}
        onPress={() => requireLogin() && void run(send)}
        style={[styles.send, off && { opacity: 0.4 }]}
      >
        {sending ? (
          <ActivityIndicator size="small" color={'#fff'} />
        ) : (
          <Text style={styles.sendText}>{t('发送')}</Text>
        )}
      </Touch>
    </View>
  )
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: 8,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderTopWidth: 1,
    borderTopColor: color.border,
    backgroundColor: color.surface,
  },
  input: {
    flex: 1,
    maxHeight: 110,
    minHeight: 40,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: 20,
    backgroundColor: color.surface2,
    color: color.text,
    fontSize: 14,
  },
  send: {
    ...centred,
    minWidth: 64,
    height: 40,
    paddingHorizontal: 14,
    borderRadius: 20,
    backgroundColor: color.primaryH,
  },
  sendText: { color: '#fff', fontSize: 14, fontWeight: '700' },
})
