import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { theme } from '../../ui/theme'
import { answerOf, useLoad } from '../../ui/useLoad'
import { GradientButton } from '../../ui/walletKit'
import { cc } from '../../wallet/config/clientConfig'
import { osdexSymbols } from '../exchange/markets'
import { ContractOrderSheet } from './ContractOrderSheet'

type Props = {
  name: string
  /** Nothing for a market that is not listed here. */
  onlyHere?: boolean
}

/** The way to trade a perpetual market, below its figures: here, or else where it is listed. */
export function ContractBar({ name, onlyHere }: Props) {
  const t = useT()
  const navigation = useNavigation()
  const { load } = useLoad('markets', osdexSymbols)
  const settled = load.status !== 'loading'
  const market = answerOf(load)?.find(({ symbol }) => symbol?.toUpperCase() === name.toUpperCase())
  // Each opening is an order of its own; the last one stays while its sheet slides away.
  const [order, setOrder] = useState({ number: 0, visible: false })

  const openElsewhere = () =>
    navigation.navigate('DAppBrowser', {
      url: cc().urls.hyperliquidTrade + encodeURIComponent(name),
      chain: 'ARBITRUM',
    })

  if (onlyHere && !market) return null
  return (
    <View
      style={{
        paddingHorizontal: 16,
        paddingTop: 10,
        paddingBottom: 16,
        borderTopWidth: 1,
        borderTopColor: theme.color.border,
        backgroundColor: theme.color.bg,
      }}
    >
      <GradientButton
        label={t(!settled ? '加载中…' : market ? '开合约' : '去 Hyperliquid 交易')}
        disabled={!settled}
        onPress={
          market
            ? () => setOrder(({ number }) => ({ number: number + 1, visible: true }))
            : openElsewhere
        }
      />
      {market && order.number > 0 && (
        <ContractOrderSheet
          key={order.number}
          visible={order.visible}
          market={market}
          onClose={() => setOrder((current) => ({ ...current, visible: false }))}
        />
      )}
    </View>
  )
}
