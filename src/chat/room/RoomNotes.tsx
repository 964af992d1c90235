/*
 * Holds the short notes around a conversation: who is typing, that messages will be destroyed,
 * that writing is restricted, and red packet events. The typing line and the red packet tip read
 * their state from stores and render nothing when there is none for this conversation; the other
 * two are fixed texts.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { useRp } from '../../redpacket/packets/useRp'
import { Text } from '../../ui/Text'
import { color } from '../../ui/theme'
import { useChat } from '../store/useChat'

export function TypingLine({ convId, group }: { convId: number; group: boolean }) {
  const t = useT()
  // Reduced to a boolean, so that a second person starting to type does not render the line again.
  const typing = useChat((chat) => !!chat.typing[convId]?.length)
  if (!typing) return null
  return <Text style={styles.typing}>{t(group ? '有人正在输入…' : '对方正在输入…')}</Text>
}

export function BurnBar() {
  const t = useT()
  return <Text style={styles.burn}>{t('阅后即焚已开启 · 离开会话后对方看过的消息将销毁')}</Text>
}

/** Replaces the input field of members in a group where only the owner and admins can write. */
export function MutedNote() {
  const t = useT()
  return <Text style={styles.muted}>{t('仅群主和管理员可以发言')}</Text>
}

/**
 * Counted from the time of the event, not from when the tip is first drawn.
 */
const TIP_MS = 6000

/** Shows an event of a red packet in this conversation for some seconds. */
export function RedpacketTip({ convId }: { convId: number }) {
  const t = useT()
  const tip = useRp((rp) => (rp.tip?.convId === convId ? rp.tip : null))
  // Holds the expired tip itself instead of a flag. A new tip is a different object, so it shows
  // at once without any reset.
  const [expired, setExpired] = useState<typeof tip>(null)

  useEffect(() => {
    if (!tip) return
    // If the screen opens 2 seconds after the event, the tip stays for the remaining 4000 ms. For
    // an event older than 6 seconds the delay is negative and the timer fires right away.
    const timer = setTimeout(() => setExpired(tip), tip.at + TIP_MS - Date.now())
    return () => clearTimeout(timer)
  }, [tip])

  if (!tip || tip === expired) return null
  return (
    <View style={styles.tipPlace}>
      <Text style={styles.tip}>{t(tip.text)}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  typing: { fontSize: 12, paddingHorizontal: 16, paddingVertical: 4, color: color.muted },
  burn: {
    fontSize: 12,
    textAlign: 'center',
    paddingHorizontal: 16,
    paddingVertical: 6,
    color: color.redInk,
  },
  muted: {
    padding: 16,
    fontSize: 14,
    textAlign: 'center',
    color: color.muted,
    backgroundColor: color.surface,
  },
  tipPlace: {
    position: 'absolute',
    top: 64,
    start: 24,
    end: 24,
    alignItems: 'center',
    pointerEvents: 'none',
  },
  tip: {
    color: '#fff',
    fontSize: 12,
    overflow: 'hidden',
    borderRadius: 14,
    paddingHorizontal: 12,
    paddingVertical: 6,
    backgroundColor: 'rgba(10,18,36,0.78)',
  },
})
