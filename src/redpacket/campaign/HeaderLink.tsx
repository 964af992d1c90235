/*
 * Draws a small text link for a header, and translates the label itself, so callers pass the key.
 */
import { Pressable } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'

/** Leads from one screen of the campaigns to another. */
export function HeaderLink({ label, onPress }: { label: string; onPress: () => void }) {
  const t = useT()
  // hitSlop widens the touch area by 10 on each side, because the 11-point text alone is a small
  // target.
  return (
    <Pressable role="link" hitSlop={10} onPress={onPress}>
      <Text
        numberOfLines={3}
        style={{
          fontFamily: theme.ff.bodySemi,
          fontSize: 11,
          textAlign: 'right',
          color: theme.color.primary,
        }}
      >
        {t(label)}
      </Text>
    </Pressable>
  )
}
