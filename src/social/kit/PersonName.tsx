/*
 * Shows a person's name with the verified mark and the handle on one line. The handle is added
 * only beside a real display name: one made of spaces is trimmed to nothing and counts as missing.
 * With `onPress` the line is a link, and without it the line is disabled and has no role.
 */
import { Pressable, type StyleProp, StyleSheet, type TextStyle } from 'react-native'
import type { UserBrief } from '../../api/social'
import { leftToRight } from '../../ui/leftToRight'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { nameOf } from './nameOf'
import { VerifiedMark } from './VerifiedMark'

/**
 * `style` reaches only the name and comes last, so it can override `styles.name`.
 */
type Props = { person: UserBrief; style: StyleProp<TextStyle>; onPress?: () => void }

/** Names and pictures can be copied. The handle behind the name can not. */
export function PersonName({ person, style, onPress }: Props) {
  const styles = useThemedStyles(makeStyles)
  const { displayName, handle, verified } = person
  return (
    <Pressable
      role={onPress && 'link'}
      disabled={!onPress}
      hitSlop={10}
      onPress={onPress}
      style={styles.line}
    >
      <Text numberOfLines={1} style={[styles.name, style]}>
        {nameOf(person)}
      </Text>
      {verified && <VerifiedMark size={13} />}
      {!!displayName?.trim() && !!handle && (
        <Text numberOfLines={1} style={[styles.handle, leftToRight]}>
          @{handle}
        </Text>
      )}
    </Pressable>
  )
}

/**
 * Name and handle both shrink, so a long pair is cut within the line instead of pushing past it.
 */
const makeStyles = (color: Palette) =>
  StyleSheet.create({
    line: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: 4 },
    name: { flexShrink: 1 },
    handle: { flexShrink: 1, fontSize: 12, color: color.muted },
  })
