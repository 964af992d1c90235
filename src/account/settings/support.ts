import { BRAND } from '../../i18n/brand'
import { Alert } from '../../platform/alert'
import { openUrl } from '../../platform/links'
import { supportAddress } from '../../platform/settings'

/** Begins an e-mail to the support. `about` arrives translated. */
export function writeToSupport(about: string) {
  const subject = encodeURIComponent(`${BRAND.name} Wallet ${about}`)
  openUrl(`mailto:${supportAddress}?subject=${subject}`).catch(() => {
    // No e-mail app on this device: the address is what the user needs.
    Alert.alert(about, supportAddress)
  })
}
