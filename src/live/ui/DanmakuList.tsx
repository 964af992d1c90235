/*
 * Draws the messages of a room as a list whose end is the newest line, and shows a button there
 * when a line has arrived unseen. `useStickToBottom` tells whether the list follows its end and
 * supplies the scroll handlers and the jump. `DanmakuList` compares the key of the last message
 * with the last key seen while following. The remaining props pass unchanged to `Line`, which
 * picks a system line, a red packet or a bubble by the message's `kind`.
 */
import type { FlashListRef } from '@shopify/flash-list'
import { memo, useRef, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import type { RedpacketCardPayload } from '../../redpacket/packets/cardPayload'
import { RedpacketCard } from '../../redpacket/packets/RedpacketCard'
import { List } from '../../ui/List'
import { OneLine, Text } from '../../ui/Text'
import { besideKeyboard } from '../../ui/TextInput'
import { Touch } from '../../ui/Touch'
import { color, ff, inRow, square } from '../../ui/theme'
import { useStickToBottom } from '../../ui/useStickToBottom'
import type { LiveMessage } from '../store/records'
import { seatName } from './names'
import { type LiveRedpacket, readPacket } from './readPacket'
import { sysText } from './sysText'

type Props = {
  /** Oldest first. */
  messages: LiveMessage[]
  /**
   * Also given to the list as `extraData`, so that rows already drawn are drawn again when the id
   * changes: an own line may have got another name.
   */
  myId: number | null
  /**
   * Called when the user nears the start of the data, which is its oldest end.
   */
  onOlder: () => void
  /**
   * This handler and those below go to the memoised `Line`. Memo compares props shallowly, so a
   * caller who passes new functions on each render makes the visible rows render again.
   */
  onLongPressMsg: (message: LiveMessage) => void
  onTapFailed: (message: LiveMessage) => void
  /**
   * Receives packets without the key `rp`; those with it go to `onTapSocialRp`.
   */
  onTapRedpacket: (packet: LiveRedpacket) => void
  onTapSocialRp: (packet: RedpacketCardPayload) => void
}

/** The room chat. It stays at the newest line unless the user has scrolled up. */
export function DanmakuList({ messages, onOlder, ...line }: Props) {
  const list = useRef<FlashListRef<LiveMessage>>(null)
  const { follows, goToEnd, watch } = useStickToBottom(list)
  // With no messages this is undefined, and so is the key. Older lines are put before the others
  // and leave the last key as it was, so loading them does not bring up the button.
  const newest = messages.at(-1)
  const newestKey = newest && keyOf(newest)
  const [seenKey, setSeenKey] = useState(newestKey)
  // React allows a component to set its own state while rendering if a condition ends it. Here the
  // keys are equal on the repeated render. While the user has scrolled up, `seenKey` stays behind,
  // for example at `m7` when `m8` arrives, and the button shows until the list follows again.
  if (follows && seenKey !== newestKey) setSeenKey(newestKey)

  return (
    <View style={{ flex: 1 }}>
      <List
        ref={list}
        data={messages}
        keyExtractor={keyOf}
        getItemType={({ kind }) => kind}
        renderItem={({ item }) => <Line {...line} message={item} />}
        ItemSeparatorComponent={Gap}
        extraData={line.myId}
        {...watch}
        onStartReached={onOlder}
        onStartReachedThreshold={0.4}
        showsVerticalScrollIndicator={false}
        {...besideKeyboard}
      />
      {seenKey !== newestKey && <NewestButton onPress={goToEnd} />}
    </View>
  )
}

/** An own line keeps its key after it has got an id. */
const keyOf = ({ id, clientKey, createdAt }: LiveMessage) =>
  clientKey ? `k${clientKey}` : `m${id ?? createdAt}`

const Gap = () => <View style={styles.gap} />

function NewestButton({ onPress }: { onPress: () => void }) {
  const t = useT()
  return (
    <Touch hitSlop={6} onPress={onPress} style={styles.newest}>
      <Text style={styles.newestText}>{t('有新消息')}</Text>
    </Touch>
  )
}

/**
 * The handlers and `myId` without the list's own props, plus the one message of the row.
 */
type LineProps = Omit<Props, 'messages' | 'onOlder'> & { message: LiveMessage }

/** Memoised, so that a new line does not render the others. */
const Line = memo(({ message, myId, ...on }: LineProps) => {
  const t = useT()
  const { kind, content, userId, senderName, failed } = message
  const sender = seatName({ name: senderName, userId }, myId, t)

  if (kind === 'system') {
    return (
      <View style={styles.system}>
        <Text style={styles.systemText}>{sysText(content, t)}</Text>
      </View>
    )
  }

  if (kind === 'redpacket') {
    // Content that is not JSON, or is JSON but no object, such as `12`, gives null, and the row
    // draws nothing. The key `rp` then tells the two kinds of packet apart.
    const packet = readPacket(content)
    if (!packet) return null
    if ('rp' in packet) return <RedpacketCard payload={packet} compact onOpen={on.onTapSocialRp} />
    return (
      <Touch onPress={() => on.onTapRedpacket(packet)} style={styles.packet}>
        <View style={styles.coin}>
          <Text style={styles.coinText}>$</Text>
        </View>
        <View style={{ flexShrink: 1 }}>
          <OneLine style={styles.blessing}>{packet.blessing || t('恭喜发财')}</OneLine>
          <OneLine style={styles.packetMeta}>
            {`${sender} · ${t('领取')} $${packet.symbol}`}
          </OneLine>
        </View>
        <Text style={styles.blessing}>{t('开')}</Text>
      </Touch>
    )
  }

  // A line without an id that has not failed is still being sent and takes no presses. A failed
  // one takes a tap and also a long press, so `onLongPressMsg` may get a message without an id.
  return (
    <Pressable
      disabled={!failed && !message.id}
      onPress={failed ? () => on.onTapFailed(message) : undefined}
      onLongPress={() => on.onLongPressMsg(message)}
      delayLongPress={300}
      style={styles.line}
    >
      <Text style={styles.text}>
        <Text style={styles.sender}>{`${sender}: `}</Text>
        {kind === 'image' ? t('[图片]') : content}
        {failed && <Text style={styles.failed}>{`  ${t('发送失败,点击重试')}`}</Text>}
      </Text>
    </Pressable>
  )
})

const bubble = {
  borderRadius: 12,
  paddingHorizontal: 10,
  backgroundColor: 'rgba(0,0,0,0.34)',
} as const

const styles = StyleSheet.create({
  gap: { height: 6 },
  system: { ...bubble, alignSelf: 'center', maxWidth: '100%', paddingVertical: 3 },
  systemText: { fontSize: 12, textAlign: 'center', color: '#E5E7EB' },
  line: { ...bubble, alignSelf: 'flex-start', maxWidth: '82%', paddingVertical: 6 },
  text: { fontSize: 14, lineHeight: 19, color: '#fff' },
  sender: { fontFamily: ff.bodySemi, color: '#FCD9A8' },
  failed: { color: '#FCA5A5' },
  newest: {
    position: 'absolute',
    bottom: 6,
    alignSelf: 'center',
    paddingHorizontal: 14,
    paddingVertical: 7,
    borderRadius: 999,
    backgroundColor: color.primaryH,
  },
  newestText: { fontFamily: ff.bodySemi, fontSize: 12, color: '#fff' },
  packet: {
    ...inRow,
    alignSelf: 'flex-start',
    gap: 10,
    maxWidth: '86%',
    paddingHorizontal: 12,
    paddingVertical: 9,
    borderRadius: 12,
    backgroundColor: '#E8552E',
  },
  coin: { ...square(30), borderRadius: 8, backgroundColor: '#FFD76A' },
  coinText: { fontFamily: ff.display, fontSize: 16, color: '#B23A12' },
  blessing: { fontFamily: ff.bodySemi, fontSize: 14, color: '#fff' },
  packetMeta: { fontSize: 12, color: 'rgba(255,255,255,0.88)' },
})
