import type { IconName } from '../../ui/Icon'
import type { Palette } from '../../ui/theme'

/** Dark enough to be read on its own tint. */
export const AMBER = '#8a5a12'

/** `label` is a source text. */
type TrustLook = { label: string; ink: string; icon: IconName }

/** How a token's badge is shown. One that is not known calls for caution. */
export function trustLook(badge: string, color: Palette): TrustLook {
  switch (badge) {
    case 'verified':
      return { label: '已验证', ink: color.greenInk, icon: 'verified' }
    case 'scam':
      return { label: '风险', ink: color.redInk, icon: 'warning' }
    default:
      return { label: '谨慎', ink: AMBER, icon: 'warning' }
  }
}
