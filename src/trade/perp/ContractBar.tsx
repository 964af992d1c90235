/*
 * Offers one button for a market name: it opens an order sheet if the exchange lists the market,
 * and otherwise the in-app browser on another exchange.
 */
import { useNavigation } from '@react-navigation/native'
import { View, type ViewStyle } from 'react-native'
import { useT } from '../../i18n/i18n'
import { color } from '../../ui/theme'
import { answerOf, useLoad } from '../../ui/useLoad'
import { GradientButton } from '../../ui/walletKit'
import { cc } from '../../wallet/config/clientConfig'
import { osdexSymbols } from '../exchange/markets'
import { useContractSheet } from './usePerpSheet'

/** A bar at the bottom of a page. */
export const bar: ViewStyle = {
  paddingHorizontal: 16,
  paddingTop: 10,
  paddingBottom: 16,
  borderTopWidth: 1,
  borderTopColor: color.border,
  backgroundColor: color.bg,
}

/** Opens an order for a perpetual market, or another exchange if this one doesn't list it. */
export function ContractBar({ name }: { name: string }) {
  const t = useT()
  const navigation = useNavigation()
  const { load } = useLoad('markets', osdexSymbols)
  // Until the list has settled, a market that isn't loaded yet looks the same as one that isn't
  // listed, so the button stays disabled.
  const settled = load.status !== 'loading'
  // Ignores case, so "btc" finds "BTC". An entry without a symbol simply doesn't match.
  const market = answerOf(load)?.find(({ symbol }) => symbol?.toUpperCase() === name.toUpperCase())
  const { open, sheet } = useContractSheet()

  // The name becomes part of a URL, so it is encoded.
  const openElsewhere = () =>
    navigation.navigate('DAppBrowser', {
      url: cc().urls.hyperliquidTrade + encodeURIComponent(name),
      chain: 'ARBITRUM',
    })

  return (
    <View style={bar}>
      <GradientButton
        label={t(!settled ? '加载中…' : market ? '开合约' : '去 Hyperliquid 交易')}
        disabled={!settled}
        onPress={market ? () => open({ market }) : openElsewhere}
      />
      {sheet}
    </View>
  )
}
