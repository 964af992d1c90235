/*
 * Renders one inbox entry as a tappable row with icon, title, time, optional body and unread dot.
 * Two small checks, for security entries and for alarms among them, steer the icon, the colours,
 * the dot and an extra link to the device settings.
 */
import { useNavigation } from '@react-navigation/native'
import { StyleSheet, View } from 'react-native'
import type { InboxItem } from '../../api/account'
import { formatClock } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { Icon, type IconName } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, disc, ff, inRow, S, theme } from '../../ui/theme'

/**
 * Either sign is enough: an entry from another box still counts as security if its kind starts
 * with 'security.'.
 */
const isSecurity = ({ box, kind }: InboxItem) => box === 'security' || kind.startsWith('security.')
const isAlarm = (item: InboxItem) => isSecurity(item) && item.severity === 'alert'

const socialIcons: Record<string, IconName> = {
  social_follow: 'user-plus',
  social_like: 'like',
  social_comment: 'comment',
  social_repost: 'repost',
  im_friend_request: 'user-plus',
  im_friend_accepted: 'user-plus',
}

/**
 * The first match wins, so the order matters. Security comes first, so a 'security.send' entry
 * with direction 'in' still gets a shield or a warning, not the receive icon.
 */
function iconOf(item: InboxItem): IconName {
  const { kind, data, box } = item
  if (isSecurity(item)) return isAlarm(item) ? 'warning' : 'shield'
  if (kind === 'tx.inflow' || data?.direction === 'in') return 'receive'
  if (kind === 'tx.outflow' || kind === 'tx.broadcast') return 'send'
  if (/^(hongbao|rp)/.test(kind)) return 'packet'
  if (kind.startsWith('airdrop')) return 'gift'
  // Whatever no rule above covers ends here: 'social_like' gets the like icon, an unlisted kind
  // gets history in the tx box and a bell in any other.
  return socialIcons[kind] ?? (box === 'tx' ? 'history' : 'bell')
}

/**
 * Alarms must be tested before security in general, because every alarm is also a security entry
 * and would otherwise turn amber.
 */
function colorsOf(item: InboxItem): [color: string, background: string] {
  if (isAlarm(item)) return [color.red, 'rgba(229,56,77,0.12)']
  if (isSecurity(item)) return ['#B7791F', 'rgba(196,138,30,0.14)']
  if (item.box === 'tx') return [color.primary, color.primaryTint]
  return [color.muted, color.surface2]
}

export function InboxRow({ item, onPress }: { item: InboxItem; onPress: () => void }) {
  const t = useT()
  const { navigate } = useNavigation()
  const [color, backgroundColor] = colorsOf(item)
  // An entry without is_read counts as unread.
  const unread = !item.is_read
  /** Other entries are only readable here, so their text isn't truncated. */
  const isToldElsewhere = item.box === 'tx' || item.box === 'social'
  // A read entry keeps a transparent dot, so the text doesn't shift when the row is marked as
  // read.
  const dot = unread ? (isSecurity(item) ? theme.color.red : theme.color.primary) : 'transparent'

  return (
    <Touch style={styles.row} onPress={onPress}>
      <View style={[styles.icon, { backgroundColor }]}>
        <Icon name={iconOf(item)} size={20} color={color} />
      </View>
      <View style={{ flex: 1, gap: 3 }}>
        <View style={{ flexDirection: 'row', gap: 8 }}>
          <Text style={[styles.title, unread && { fontFamily: ff.bodySemi }]}>{item.title}</Text>
          <Text style={S.small}>{formatClock(new Date(item.created_at))}</Text>
        </View>
        {!!item.body && (
          <Text numberOfLines={isToldElsewhere ? 2 : undefined} style={styles.body}>
            {item.body}
          </Text>
        )}
        {isAlarm(item) && (
          <Text
            style={styles.notMe}
            role="link"
            onPress={() => navigate('Settings', { sub: 'devices' })}
          >
            {t('不是我本人操作')}
          </Text>
        )}
      </View>
      <View style={[styles.dot, { backgroundColor: dot }]} />
    </Touch>
  )
}

const styles = StyleSheet.create({
  row: {
    ...inRow,
    gap: 12,
    paddingVertical: 12,
    paddingHorizontal: 16,
    backgroundColor: color.surface,
  },
  icon: disc(40),
  title: { flex: 1, fontSize: 15, color: color.text },
  body: { fontSize: 13, lineHeight: 19, color: color.muted },
  notMe: { fontSize: 13, color: color.redInk, marginTop: 2 },
  dot: { width: 8, height: 8, borderRadius: 4 },
})
