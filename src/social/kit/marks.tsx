import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { OneLine } from '../../ui/Text'
import { color } from '../../ui/theme'
import { AMBER } from './TokenTrustChip'

/** The check mark after the names of verified users. */
export const VerifiedMark = ({ size = 14 }: { size?: number }) => (
  <View style={{ flexShrink: 0 }}>
    <Icon name="verified" filled size={size} color={color.primary} />
  </View>
)

/** A label on a light tint of its colour, given as six hexadecimal digits. */
export const Tag = ({ text, color }: { text: string; color: string }) => (
  <OneLine style={[styles.tag, { color, backgroundColor: `${color}26` }]}>{text}</OneLine>
)

export const isSmartTag = (tag?: string) => tag === 'kol' || tag === 'smart_money'

/** Labels influencers and smart-money wallets. Empty for other users. */
export function SmartTagPill({ tag }: { tag?: string }) {
  const t = useT()
  if (tag === 'kol') return <Tag text="KOL" color={AMBER} />
  return isSmartTag(tag) && <Tag text={t('聪明钱')} color={color.blueInk} />
}

const styles = StyleSheet.create({
  tag: {
    flexShrink: 0,
    paddingHorizontal: 6,
    paddingVertical: 1,
    borderRadius: 8,
    overflow: 'hidden',
    fontSize: 11,
    lineHeight: 16,
    fontWeight: '700',
  },
})
