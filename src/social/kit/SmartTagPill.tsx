import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { useTheme } from '../../ui/theme'
import { AMBER } from '../badges/trustLook'

export const isSmartTag = (tag?: string) => tag === 'kol' || tag === 'smart_money'

/** Tells opinion leaders and smart wallets apart; nothing for anybody else. */
export function SmartTagPill({ tag }: { tag?: string }) {
  const t = useT()
  const { color } = useTheme()
  if (!isSmartTag(tag)) return null
  const [label, ink] = tag === 'kol' ? ['KOL', AMBER] : [t('聪明钱'), color.blueInk]
  return (
    <Text
      numberOfLines={1}
      style={{
        flexShrink: 0,
        paddingHorizontal: 5,
        paddingVertical: 1,
        borderRadius: 8,
        overflow: 'hidden',
        fontSize: 11,
        fontWeight: '700',
        color: ink,
        backgroundColor: `${ink}22`,
      }}
    >
      {label}
    </Text>
  )
}
