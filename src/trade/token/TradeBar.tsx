import { useState } from 'react'
import { View } from 'react-native'
import { useSession } from '../../account/session'
import { addressOn } from '../../chains/addressOn'
import { useT } from '../../i18n/i18n'
import { theme } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { OrderSheet } from './OrderSheet'
import type { Side } from './spotOrder'
import type { TradeTarget } from './tokenTarget'
import type { TokenPage } from './useTokenPage'

type Props = { target: TradeTarget; page: TokenPage }

/** The way to buy and sell, below everything there is to know about a token. */
export function TradeBar({ target, page }: Props) {
  const t = useT()
  const wallet = useSession((session) => session.wallet)
  const openOnboarding = useSession((session) => session.openOnboarding)
  // Each opening is an order of its own; the last one stays while its sheet slides away.
  const [order, setOrder] = useState({ number: 0, side: 'buy' as Side, visible: false })

  const open = (side: Side) => {
    if (!addressOn(wallet, target.chain)) return openOnboarding('create')
    setOrder(({ number }) => ({ number: number + 1, side, visible: true }))
  }

  return (
    <View
      style={{
        flexDirection: 'row',
        gap: 10,
        paddingHorizontal: 16,
        paddingTop: 10,
        paddingBottom: 16,
        borderTopWidth: 1,
        borderTopColor: theme.color.border,
        backgroundColor: theme.color.bg,
      }}
    >
      <GradientButton
        label={t('买入')}
        tone="buy"
        onPress={() => open('buy')}
        style={{ flex: 1 }}
      />
      <GradientButton
        label={t('卖出')}
        tone="sell"
        onPress={() => open('sell')}
        style={{ flex: 1 }}
      />
      {order.number > 0 && (
        <OrderSheet
          key={order.number}
          visible={order.visible}
          onClose={() => setOrder((current) => ({ ...current, visible: false }))}
          target={target}
          initialSide={order.side}
          page={page}
        />
      )}
    </View>
  )
}
