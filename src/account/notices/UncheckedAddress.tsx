/*
 * Puts a red warning under a receiving address if the wallet's keys are known to be missing from
 * this phone.
 */
import { StyleSheet } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import type { WalletRecord } from '../session'

/** Stands below an address for receiving that only the service vouches for. */
export function UncheckedAddress({ wallet }: { wallet: WalletRecord | null }) {
  const t = useT()
  // A null wallet or an undefined field also ends here, so an unknown state shows no warning.
  if (wallet?.hasLocalShare !== false) return null
  return (
    <Text style={styles.text}>
      {t('密钥不在这台手机上,所以它无法核对收款地址。收大额之前,请在有密钥的手机上核对一遍。')}
    </Text>
  )
}

const styles = StyleSheet.create({
  text: { textAlign: 'center', fontSize: 13, lineHeight: 19, color: theme.color.red },
})
