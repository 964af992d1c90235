import { useT } from '../../i18n/i18n'
import { color } from '../../ui/theme'
import { Tag } from './Tag'
import { AMBER } from './TokenTrustChip'

export const isSmartTag = (tag?: string) => tag === 'kol' || tag === 'smart_money'

/** Tells opinion leaders and smart wallets apart; nothing for anybody else. */
export function SmartTagPill({ tag }: { tag?: string }) {
  const t = useT()
  if (tag === 'kol') return <Tag text="KOL" color={AMBER} />
  return isSmartTag(tag) && <Tag text={t('聪明钱')} color={color.blueInk} />
}
