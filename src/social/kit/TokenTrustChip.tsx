import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon, type IconName } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { color, inRow } from '../../ui/theme'
import { useTokenBadge } from './useTokenBadge'

/** Dark enough to be readable on its own tint. */
export const AMBER = '#8a5a12'

/** `label` is a source text. */
type Look = { label: string; ink: string; icon?: IconName }

const { greenInk, redInk, muted } = color
const LOOKS = new Map<string, Look>([
  ['verified', { label: '已验证', ink: greenInk, icon: 'verified' }],
  ['scam', { label: '风险', ink: redInk, icon: 'warning' }],
])
const CAUTION: Look = { label: '谨慎', ink: AMBER, icon: 'warning' }
const UNKNOWN: Look = { label: '未标注', ink: muted }

type Props = {
  tokenKey?: string | null
  /** Also shows a chip for unknown tokens. */
  always?: boolean
}

/** Shows whether a token is trustworthy. Unknown badges are shown as a warning. */
export function TokenTrustChip({ tokenKey, always }: Props) {
  const t = useT()
  const found = useTokenBadge(tokenKey)
  if (!found && !always) return null
  const { label, ink, icon } = found ? (LOOKS.get(found.badge) ?? CAUTION) : UNKNOWN
  return (
    <View style={[styles.chip, { borderColor: ink }]}>
      {icon && <Icon name={icon} size={10} color={ink} filled={icon === 'verified'} />}
      <Text style={{ fontSize: 11, fontWeight: '600', color: ink }}>{t(label)}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  chip: {
    ...inRow,
    alignSelf: 'flex-start',
    gap: 3,
    paddingHorizontal: 6,
    paddingVertical: 2,
    borderWidth: 1,
    borderRadius: 8,
  },
})
