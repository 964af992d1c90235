/*
 * Draws a red packet as a compact tappable card that combines two sources. The payload gives what
 * is known at once (blessing, mode, share count), while the shared store gives the live state
 * (status, grabbed count, the user's own share). On mount the card asks the store for its packet
 * and redraws when the entry arrives. Tapping only reports the payload to the parent, which
 * decides what to open.
 */
import { useEffect } from 'react'
import { type PressableProps, StyleSheet, View } from 'react-native'
import { fmtT, useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { ff, inRow } from '../../ui/theme'
import { fmtRpHuman } from './amounts'
import type { RedpacketCardPayload } from './cardPayload'
import { isOver, modeText, RP, receiverText } from './looks'
import { useRp } from './useRp'

type Props = {
  payload: RedpacketCardPayload
  /** Narrower layout for the chat of a live room. */
  compact?: boolean
  /** Name of the recipient, in a direct chat. */
  receiver?: string | null
  onOpen?: (payload: RedpacketCardPayload) => void
  /** Opens the message's menu. */
  onLongPress?: PressableProps['onLongPress']
}

/**
 * Maps a packet's status to a source text for `t`. A status without an entry gives undefined,
 * which leaves the label empty.
 */
const TAGS = new Map([
  ['funding', '红包准备中'],
  ['active', '领取红包'],
  ['finished', '红包已领完'],
  ['expired', '红包已过期'],
  ['ended', '红包已过期'],
  ['failed', '红包未生效'],
])

/** A red packet in a chat, live room or post. */
export function RedpacketCard({ payload, compact = false, receiver, onOpen, onLongPress }: Props) {
  const t = useT()
  const { packetId, symbol } = payload
  // Undefined until the store has this packet, so each use of it below needs a fallback.
  const state = useRp(({ cards }) => cards[packetId])
  const ensureCards = useRp((rp) => rp.ensureCards)
  useEffect(() => ensureCards([packetId]), [ensureCards, packetId])

  const mine = state?.mine
  // The user's own share outranks the status: a claimed packet reads as claimed even while others
  // can still grab from it.
  const tag = mine ? '已领取' : state ? TAGS.get(state.status) : '加载中…'
  const receiverNote = receiver && receiverText(state?.status)
  // A missing or zero count in the store falls back to the payload. With 2 grabbed of 5 the
  // progress ends in "2/5"; it is hidden for a single share.
  const count = state?.count || payload.count
  const progress = `${t(modeText(payload.mode))} · ${state?.grabbed ?? 0}/${count}`
  // Fades the card once there is nothing left to claim for this user, either because they have a
  // share or because the packet is over.
  const isFaded = !!mine || isOver(state?.status)

  return (
    <Touch
      testID={`redpacket-${packetId}`}
      onPress={() => onOpen?.(payload)}
      onLongPress={onLongPress}
      delayLongPress={300}
      style={[
        styles.card,
        { width: compact ? 210 : 232, backgroundColor: isFaded ? RP.faded : RP.red },
      ]}
    >
      <View style={styles.top}>
        <View style={styles.seal}>
          <Icon name="packet" size={compact ? 24 : 28} color="#fff" />
        </View>
        <View style={{ flex: 1, gap: 2 }}>
          <Text numberOfLines={2} style={styles.blessing}>
            {payload.blessing || t('恭喜发财,大吉大利')}
          </Text>
          {mine && (
            <OneLine style={styles.mine}>
              {`${fmtRpHuman(mine.display, symbol, { compact: true })} ${symbol}`}
            </OneLine>
          )}
        </View>
      </View>
      <View style={styles.strip}>
        <OneLine fit={0.7} style={styles.tag}>
          {receiverNote ? fmtT(t(receiverNote), { name: receiver }) : tag && t(tag)}
        </OneLine>
        {count > 1 && <Text style={styles.meta}>{progress}</Text>}
      </View>
    </Touch>
  )
}

const styles = StyleSheet.create({
  card: { maxWidth: '100%', borderRadius: 14, overflow: 'hidden' },
  top: { ...inRow, gap: 10, padding: 12 },
  seal: { padding: 8, borderRadius: 10, backgroundColor: 'rgba(255,255,255,0.18)' },
  blessing: { fontFamily: ff.bodySemi, fontSize: 15, lineHeight: 20, color: '#fff' },
  mine: { fontFamily: ff.bodySemi, fontSize: 13, color: '#fff' },
  strip: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    gap: 8,
    paddingHorizontal: 12,
    paddingVertical: 7,
    backgroundColor: 'rgba(0,0,0,0.14)',
  },
  tag: { flex: 1, fontFamily: ff.bodySemi, fontSize: 12, color: '#fff' },
  meta: { fontSize: 12, color: 'rgba(255,255,255,0.85)' },
})
