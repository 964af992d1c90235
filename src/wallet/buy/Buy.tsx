/*
 * Joins the remote configuration and the wallet's address into the provider's URL and shows that
 * page above a note. Both come from stores, so a changed configuration or wallet renders the page
 * with a new URL.
 */
import { ownAddress } from '../../account/checkedAddresses'
import { useSession } from '../../account/session'
import { useT } from '../../i18n/i18n'
import { WebPage } from '../../platform/WebPage'
import { Screen } from '../../ui/headers'
import { Text } from '../../ui/Text'
import { color } from '../../ui/theme'
import { useClientConfig } from '../config/clientConfig'
import { buyPage } from './buyPage'

/** Shows the page of an external provider that sells coins. */
export function Buy() {
  const t = useT()
  const widget = useClientConfig(({ cfg }) => cfg.urls)
  // `buyPage` uses this address for USDT on BSC, which works because EVM chains share the address
  // format.
  const address = useSession(({ wallet }) => ownAddress(wallet, 'ETH'))

  return (
    <Screen title={t('购买加密货币')}>
      <WebPage url={buyPage(widget, address)} title={t('购买加密货币')} />
      <Text
        style={{
          paddingVertical: 10,
          paddingHorizontal: 16,
          textAlign: 'center',
          fontSize: 12,
          color: color.muted,
        }}
      >
        {t('由 Onramper 聚合 · 支持信用卡 / Apple Pay / 银行转账 · Vexley 不收额外费用')}
      </Text>
    </Screen>
  )
}
