import { BRAND } from '../../i18n/brand'
import { Alert } from '../../platform/alert'
import { openUrl } from '../../platform/links'

/** Where users write to; each build names its own. */
export const supportAddress: string =
  process.env.EXPO_PUBLIC_SUPPORT_EMAIL ?? 'support@zelvian.example'

/** Begins an e-mail to the support. `about` arrives translated. */
export function writeToSupport(about: string) {
  const subject = encodeURIComponent(`${BRAND.name} Wallet ${about}`)
  openUrl(`mailto:${supportAddress}?subject=${subject}`).catch(() => {
    // No e-mail app on this device: the address is what the user needs.
    Alert.alert(about, supportAddress)
  })
}
