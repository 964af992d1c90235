import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import type { UserBrief } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { nameOf } from './nameOf'
import { VerifiedMark } from './VerifiedMark'

type Props = {
  author: UserBrief
  sub?: string
  /** Stands at the end of the row. */
  right?: ReactNode
  onPress?: () => void
}

export function AuthorRow({ author, sub, right, onPress }: Props) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  return (
    <Pressable disabled={!onPress} onPress={onPress} style={styles.row}>
      <PersonAvatar person={author} />
      <View style={{ flex: 1 }}>
        <View style={styles.nameLine}>
          <Text numberOfLines={1} style={styles.name}>
            {nameOf(author)}
          </Text>
          {author.verified && <VerifiedMark />}
          {author.official && (
            <Text numberOfLines={1} style={styles.official}>
              {t('官方')}
            </Text>
          )}
        </View>
        {!!sub && (
          <Text numberOfLines={1} style={styles.sub}>
            {sub}
          </Text>
        )}
      </View>
      {right}
    </Pressable>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
    nameLine: { flexDirection: 'row', alignItems: 'center', gap: 4 },
    name: { flexShrink: 1, fontSize: 15, fontWeight: '700', color: color.text },
    official: {
      flexShrink: 0,
      paddingHorizontal: 5,
      paddingVertical: 1,
      borderRadius: 8,
      overflow: 'hidden',
      backgroundColor: color.primaryTint,
      color: color.blueInk,
      fontSize: 11,
      textTransform: 'uppercase',
      fontWeight: '700',
    },
    sub: { marginTop: 1, fontSize: 12, color: color.muted },
  })
