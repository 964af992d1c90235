import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { UserBrief } from '../../api/social'
import { feedAge } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { RP } from '../../redpacket/packets/looks'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { nameOf } from './nameOf'
import { VerifiedMark } from './VerifiedMark'

type Props = {
  author: UserBrief
  /** Stands after the name. */
  badge?: ReactNode
  /** What the row is about, in one word. */
  tag: string
  /** In six hexadecimal digits. */
  tagColor: string
  time: string
  /** Readers can grab a share of a red packet. */
  hasPacket?: boolean
}

/** Who, what and when of a feed row. */
export function FirstLine({ author, badge, tag, tagColor, time, hasPacket }: Props) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={styles.line}>
      <Text numberOfLines={1} style={styles.name}>
        {nameOf(author)}
      </Text>
      {author.verified && <VerifiedMark />}
      {badge}
      <Tag text={tag} color={tagColor} />
      {hasPacket && <Tag text={t('红包')} color={RP.red} />}
      <Text style={styles.time}>{feedAge(time)}</Text>
    </View>
  )
}

/** A word on a pale tint of its own colour. */
export function Tag({ text, color }: { text: string; color: string }) {
  const styles = useThemedStyles(makeStyles)
  return (
    <Text numberOfLines={1} style={[styles.tag, { color, backgroundColor: `${color}26` }]}>
      {text}
    </Text>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    line: { flexDirection: 'row', alignItems: 'center', gap: 5 },
    name: { flexShrink: 1, maxWidth: '50%', fontSize: 14, fontWeight: '700', color: color.text },
    tag: {
      flexShrink: 1,
      paddingHorizontal: 6,
      paddingVertical: 1,
      borderRadius: 5,
      overflow: 'hidden',
      fontSize: 11,
      lineHeight: 16,
      fontWeight: '700',
    },
    time: { marginStart: 'auto', fontSize: 12, color: color.muted },
  })
