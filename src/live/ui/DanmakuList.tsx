import { memo, useRef } from 'react'
import { FlatList, Pressable, StyleSheet, View } from 'react-native'
import type { RedpacketCardPayload } from '../../redpacket/packets/cardPayload'
import { RedpacketCard } from '../../redpacket/packets/RedpacketCard'
import { Text } from '../../ui/Text'
import { type Palette, theme } from '../../ui/theme'
import type { LiveMessage } from '../store/records'
import { type Lookup, memberName } from './names'
import { type LiveRedpacket, readPacket } from './readPacket'
import { sysText } from './sysText'

type Props = {
  /** Oldest first. */
  messages: LiveMessage[]
  c: Palette
  t: Lookup
  myId: number | null
  /** Light bubbles on a picture. */
  wall?: boolean
  onLongPressMsg?: (message: LiveMessage) => void
  onTapRedpacket?: (packet: LiveRedpacket) => void
  onTapSocialRp?: (packet: RedpacketCardPayload) => void
}

/** The room chat. The newest line is always in sight. */
export function DanmakuList({ messages, ...line }: Props) {
  const list = useRef<FlatList<LiveMessage>>(null)
  return (
    <FlatList
      ref={list}
      data={messages}
      keyExtractor={({ id, clientKey }, position) =>
        id ? `m${id}` : clientKey ? `k${clientKey}` : `i${position}`
      }
      renderItem={({ item }) => <Line {...line} message={item} />}
      extraData={line.myId}
      onContentSizeChange={() => list.current?.scrollToEnd({ animated: true })}
      showsVerticalScrollIndicator={false}
      keyboardDismissMode="on-drag"
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={styles.lines}
    />
  )
}

type LineProps = Omit<Props, 'messages'> & { message: LiveMessage }

/** A new line leaves the others as they are. */
const Line = memo(({ message, c, t, myId, wall = false, ...on }: LineProps) => {
  const { kind, content, userId, senderName, failed } = message
  const sender = memberName(senderName, userId, myId, t)

  if (kind === 'system') {
    return (
      <View style={[styles.system, wall && styles.systemOnWall]}>
        <Text style={[styles.systemText, { color: wall ? '#E5E7EB' : c.muted }]}>
          {sysText(content, t)}
        </Text>
      </View>
    )
  }

  if (kind === 'redpacket') {
    const packet = readPacket(content)
    if (!packet) return null
    if ('rp' in packet) return <RedpacketCard payload={packet} compact onOpen={on.onTapSocialRp} />
    return (
      <Pressable role="button" onPress={() => on.onTapRedpacket?.(packet)} style={styles.packet}>
        <View style={styles.coin}>
          <Text style={styles.coinText}>$</Text>
        </View>
        <View style={{ flexShrink: 1 }}>
          <Text numberOfLines={1} style={styles.blessing}>
            {packet.blessing || t('恭喜发财')}
          </Text>
          <Text numberOfLines={1} style={styles.packetMeta}>
            {`${sender} · ${t('领取')} $${packet.symbol}`}
          </Text>
        </View>
        <Text style={styles.blessing}>{t('开')}</Text>
      </Pressable>
    )
  }

  return (
    <Pressable
      onLongPress={on.onLongPressMsg && (() => on.onLongPressMsg?.(message))}
      delayLongPress={300}
      style={[styles.line, wall && styles.lineOnWall]}
    >
      <Text style={[styles.text, { color: wall ? '#fff' : c.text }]}>
        <Text style={{ fontFamily: theme.ff.bodySemi, color: wall ? '#FCD9A8' : c.primary }}>
          {`${sender}: `}
        </Text>
        {kind === 'image' ? t('[图片]') : content}
        {failed && <Text style={{ color: wall ? '#FCA5A5' : c.red }}>{`  ${t('发送失败')}`}</Text>}
      </Text>
    </Pressable>
  )
})

const onWall = { backgroundColor: 'rgba(0,0,0,0.34)', borderRadius: 12 }

const styles = StyleSheet.create({
  lines: { flexGrow: 1, justifyContent: 'flex-end', gap: 6 },
  system: { alignSelf: 'center', maxWidth: '100%' },
  systemOnWall: { ...onWall, paddingHorizontal: 10, paddingVertical: 3 },
  systemText: { fontSize: 12, textAlign: 'center' },
  line: { alignSelf: 'flex-start', maxWidth: '100%' },
  lineOnWall: { ...onWall, maxWidth: '82%', paddingHorizontal: 10, paddingVertical: 6 },
  text: { fontSize: 14, lineHeight: 19 },
  packet: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 10,
    maxWidth: '86%',
    paddingHorizontal: 12,
    paddingVertical: 9,
    borderRadius: 12,
    backgroundColor: '#E8552E',
  },
  coin: {
    width: 30,
    height: 30,
    borderRadius: 8,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#FFD76A',
  },
  coinText: { fontFamily: theme.ff.display, fontSize: 16, color: '#B23A12' },
  blessing: { fontFamily: theme.ff.bodySemi, fontSize: 14, color: '#fff' },
  packetMeta: { fontSize: 12, color: 'rgba(255,255,255,0.88)' },
})
