import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import type { UserBrief } from '../../api/social'
import { feedAge } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { RP } from '../../redpacket/packets/looks'
import { leftToRight } from '../../ui/leftToRight'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, inRow } from '../../ui/theme'
import { useNow } from '../../ui/useNow'
import { isSmartTag, SmartTagPill, Tag, VerifiedMark } from './marks'
import { nameOf } from './nameOf'

/** The colour of live rooms. */
export const LIVE_RED = '#EF4444'

type Props = {
  author: UserBrief
  /** Set for tracked traders only. Replaces the handle. */
  smartTag?: string
  /** The kind of post, such as "Opinion". */
  tag: string
  /** Six hexadecimal digits. */
  tagColor: string
  time: string
  /** Whether the post contains a red packet. */
  hasPacket?: boolean
  onOpen?: () => void
  onAuthor: () => void
  /** Set while the author is live. The avatar then opens the room. */
  onLive?: () => void
  children?: ReactNode
}

/** A row of the feed: author, kind and age above the content. */
export function FeedItem(props: Props) {
  const t = useT()
  const now = useNow()
  const { author, smartTag, tag, tagColor, time, hasPacket } = props
  const { onOpen, onAuthor, onLive, children } = props
  return (
    <Pressable disabled={!onOpen} onPress={onOpen} style={styles.row}>
      <Touch
        aria-label={onLive ? `${nameOf(author)} · ${t('直播中')}` : nameOf(author)}
        onPress={onLive ?? onAuthor}
        style={styles.face}
      >
        <View style={[styles.ring, onLive && { borderColor: LIVE_RED }]}>
          <PersonAvatar person={author} size={42} />
        </View>
        {onLive && <OneLine style={styles.live}>{t('直播中')}</OneLine>}
      </Touch>
      <View style={styles.column}>
        <View style={styles.first}>
          <Pressable role="link" hitSlop={10} onPress={onAuthor} style={styles.who}>
            <OneLine style={styles.name}>{nameOf(author)}</OneLine>
            {author.verified && <VerifiedMark />}
          </Pressable>
          <View style={styles.what}>
            <SmartTagPill tag={smartTag} />
            <Tag text={tag} color={tagColor} />
            {hasPacket && <Tag text={t('红包')} color={RP.red} />}
            {!isSmartTag(smartTag) && !!author.displayName?.trim() && !!author.handle && (
              <OneLine style={[styles.handle, leftToRight]}>@{author.handle}</OneLine>
            )}
            <OneLine style={styles.time}>{feedAge(time, now)}</OneLine>
          </View>
        </View>
        {children}
      </View>
    </Pressable>
  )
}

/** The text of a post, limited to a number of lines. */
export const FeedText = ({ text, lines }: { text?: string; lines: number }) =>
  !!text && (
    <Text numberOfLines={lines} style={{ flexShrink: 1, fontSize: 14, lineHeight: 21 }}>
      {text}
    </Text>
  )

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    gap: 10,
    paddingHorizontal: 16,
    paddingVertical: 12,
    backgroundColor: color.surface,
    borderBottomWidth: 1,
    borderBottomColor: color.border,
  },
  column: { flex: 1, gap: 6 },
  face: { alignItems: 'center', width: 48 },
  ring: { padding: 1, borderWidth: 2, borderRadius: 24, borderColor: 'transparent' },
  live: {
    marginTop: -8,
    maxWidth: 64,
    paddingHorizontal: 4,
    borderRadius: 8,
    overflow: 'hidden',
    backgroundColor: LIVE_RED,
    color: '#fff',
    fontSize: 11,
    lineHeight: 14,
    fontWeight: '700',
  },
  // Tags that would leave too little room for a long name wrap below it.
  first: { ...inRow, flexWrap: 'wrap', gap: 5 },
  who: { ...inRow, maxWidth: '60%', gap: 4 },
  what: { ...inRow, flexGrow: 1, gap: 5 },
  name: { flexShrink: 1, fontSize: 15, fontWeight: '700' },
  // Takes the remaining room. Always visible, because anybody can use the name of another user.
  handle: { width: 0, minWidth: 48, flexGrow: 1, fontSize: 12, color: color.muted },
  time: { flexShrink: 0, marginStart: 'auto', fontSize: 12, color: color.muted },
})
