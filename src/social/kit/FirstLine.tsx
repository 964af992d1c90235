import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import type { UserBrief } from '../../api/social'
import { feedAge } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { RP } from '../../redpacket/packets/looks'
import { leftToRight } from '../../ui/leftToRight'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { nameOf } from './nameOf'
import { Tag } from './Tag'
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
  onAuthor?: () => void
}

/** Who, what and when of a feed row. */
export function FirstLine({ author, badge, tag, tagColor, time, hasPacket, onAuthor }: Props) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={styles.line}>
      <Pressable
        role={onAuthor && 'link'}
        disabled={!onAuthor}
        hitSlop={10}
        onPress={onAuthor}
        style={styles.who}
      >
        <Text numberOfLines={1} style={styles.name}>
          {nameOf(author)}
        </Text>
        {author.verified && <VerifiedMark />}
        {!!author.displayName?.trim() && !!author.handle && (
          <Text numberOfLines={1} style={[styles.handle, leftToRight]}>
            @{author.handle}
          </Text>
        )}
      </Pressable>
      <View style={styles.what}>
        {badge}
        <Tag text={tag} color={tagColor} />
        {hasPacket && <Tag text={t('红包')} color={RP.red} />}
        <Text numberOfLines={1} style={styles.time}>
          {feedAge(time)}
        </Text>
      </View>
    </View>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    // What would leave too little of a name stands below it.
    line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 5 },
    who: {
      flexGrow: 1,
      flexShrink: 1,
      flexBasis: 150,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 4,
    },
    what: { flexGrow: 1, flexDirection: 'row', alignItems: 'center', gap: 5 },
    // Of a long name the beginning is enough; who it is, the handle tells.
    name: { flexShrink: 1, minWidth: 32, fontSize: 15, fontWeight: '700', color: color.text },
    handle: { flexShrink: 0, maxWidth: '60%', fontSize: 12, color: color.muted },
    time: { flexShrink: 0, marginStart: 'auto', fontSize: 12, color: color.muted },
  })
