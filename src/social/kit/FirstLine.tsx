import { Pressable, StyleSheet, View } from 'react-native'
import type { UserBrief } from '../../api/social'
import { feedAge } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { RP } from '../../redpacket/packets/looks'
import { leftToRight } from '../../ui/leftToRight'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { useNow } from '../../ui/useNow'
import { nameOf } from './nameOf'
import { isSmartTag, SmartTagPill } from './SmartTagPill'
import { Tag } from './Tag'
import { VerifiedMark } from './VerifiedMark'

type Props = {
  author: UserBrief
  /** What a tracked trader is known for. Nobody else gets it, so it says enough beside the name. */
  smartTag?: string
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
export function FirstLine({ author, smartTag, tag, tagColor, time, hasPacket, onAuthor }: Props) {
  const t = useT()
  const now = useNow()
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
        {!isSmartTag(smartTag) && !!author.displayName?.trim() && !!author.handle && (
          <Text numberOfLines={1} style={[styles.handle, leftToRight]}>
            @{author.handle}
          </Text>
        )}
      </Pressable>
      <View style={styles.what}>
        <SmartTagPill tag={smartTag} />
        <Tag text={tag} color={tagColor} />
        {hasPacket && <Tag text={t('红包')} color={RP.red} />}
        <Text numberOfLines={1} style={styles.time}>
          {feedAge(time, now)}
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
      flexBasis: 120,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 4,
    },
    what: { flexGrow: 1, flexDirection: 'row', alignItems: 'center', gap: 5 },
    name: { flexShrink: 1, fontSize: 15, fontWeight: '700', color: color.text },
    // It is cut first, though never to nothing: a name can be anybody's.
    handle: { flexShrink: 1000, minWidth: 48, fontSize: 12, color: color.muted },
    time: { flexShrink: 0, marginStart: 'auto', fontSize: 12, color: color.muted },
  })
