import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { UserBrief } from '../../api/social'
import { feedAge } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { RP } from '../../redpacket/packets/looks'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { PersonName } from './PersonName'
import { Tag } from './Tag'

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
      <PersonName person={author} style={styles.name} onPress={onAuthor} />
      {badge}
      <Tag text={tag} color={tagColor} />
      {hasPacket && <Tag text={t('红包')} color={RP.red} />}
      <Text style={styles.time}>{feedAge(time)}</Text>
    </View>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    line: { flexDirection: 'row', alignItems: 'center', gap: 5 },
    name: { fontSize: 14, fontWeight: '700', color: color.text },
    time: { marginStart: 'auto', fontSize: 12, color: color.muted },
  })
