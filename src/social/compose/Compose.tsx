import { useNavigation } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { requireLogin } from '../../account/requireLogin'
import { useSession } from '../../account/session'
import type { Redpacket } from '../../api/redpacket'
import { useT } from '../../i18n/i18n'
import type { RouteParams } from '../../navigation/routes'
import { KeyboardSpace } from '../../platform/KeyboardSpace'
import { HeaderAction, SubHeader } from '../../ui/headers'
import { humanError } from '../../ui/humanError'
import { Text } from '../../ui/Text'
import { TextInput } from '../../ui/TextInput'
import { type Palette, S, useThemedStyles } from '../../ui/theme'
import { useBusy } from '../../ui/useBusy'
import { QuoteCard } from '../feed/QuoteCard'
import { useFeed } from '../feed/useFeed'
import { useSendOnce } from '../kit/useSendOnce'
import { PacketAttachment, TradeAttachment } from './Attachments'
import { tradeOfParams } from './attachment'
import { publish } from './publish'

type Props = { route: { params?: RouteParams['Compose'] } }

/** Writes a post, or passes on somebody else's with a word about it. */
export function Compose({ route: { params } }: Props) {
  const { repost, prefill } = params ?? {}
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  const { goBack } = useNavigation()
  const isSignedIn = useSession(({ user }) => !!user)
  const [text, setText] = useState('')
  const [trade, setTrade] = useState(() => tradeOfParams(prefill))
  const [packet, setPacket] = useState<Redpacket | null>(null)
  const [error, setError] = useState('')
  const { busy, run } = useBusy()
  const sendOnce = useSendOnce()

  useEffect(() => {
    if (!isSignedIn) requireLogin()
  }, [isSignedIn])

  async function send() {
    if (!requireLogin()) return
    setError('')
    try {
      const draft = { text, trade, redpacketId: packet?.id }
      await sendOnce(JSON.stringify(draft), (clientId) => publish(draft, repost, clientId))
      // The author looks for it there.
      void useFeed.getState().reload('discover')
      void useFeed.getState().reload('following')
      goBack()
    } catch (failure) {
      setError(humanError(failure))
    }
  }

  return (
    <KeyboardSpace style={S.screen}>
      <SubHeader
        title={t(repost ? '转发' : '发布动态')}
        right={
          <HeaderAction
            label={t('发布')}
            busy={busy}
            disabled={!repost && !text.trim()}
            onPress={() => void run(send)}
          />
        }
      />
      <ScrollView
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        contentContainerStyle={styles.body}
      >
        <TextInput
          autoFocus
          multiline
          maxLength={2000}
          value={text}
          onChangeText={setText}
          placeholder={t(repost ? '说点什么…(可选)' : '分享你的想法 / 交易观点…')}
          aria-label={t(repost ? '说点什么…(可选)' : '分享你的想法 / 交易观点…')}
          style={styles.field}
        />
        {!!error && (
          <Text role="alert" style={S.red}>
            {error}
          </Text>
        )}
        {repost ? (
          <QuoteCard quote={repost.preview} />
        ) : (
          <>
            <TradeAttachment trade={trade} onChange={setTrade} />
            <PacketAttachment packet={packet} onChange={setPacket} />
          </>
        )}
      </ScrollView>
    </KeyboardSpace>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    body: { padding: 16, gap: 16 },
    field: {
      minHeight: 140,
      padding: 14,
      borderRadius: 12,
      backgroundColor: color.surface,
      color: color.text,
      fontSize: 16,
      lineHeight: 24,
      textAlignVertical: 'top',
    },
  })
