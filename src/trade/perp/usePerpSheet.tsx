import { useNavigation } from '@react-navigation/native'
import { type ReactNode, useState } from 'react'
import { humanError } from '../../ui/humanError'
import { toast } from '../../ui/toast'
import { osdexSymbols } from '../exchange/markets'
import type { PerpSymbol } from '../exchange/records'
import { ContractOrderSheet } from './ContractOrderSheet'
import type { Side } from './order'
import { perpNameFrom } from './perpNameFrom'

type Order = { number: number; visible: boolean; market: PerpSymbol; firstSide: Side }

/** Lets a screen open contracts on what it shows. The screen draws `perpSheet` once. */
export function usePerpSheet(): {
  openContract: (tokenKey?: string | null, symbol?: string | null, side?: Side) => Promise<void>
  perpSheet: ReactNode
} {
  const { navigate, isFocused } = useNavigation()
  // Each opening is an order of its own; the last one stays while its sheet slides away.
  const [order, setOrder] = useState<Order>()

  async function openContract(
    tokenKey?: string | null,
    symbol?: string | null,
    side: Side = 'long',
  ) {
    const name = perpNameFrom(tokenKey, symbol)
    if (!name) return
    try {
      const markets = await osdexSymbols()
      if (!isFocused()) return // the user has gone on to another screen
      const market = markets.find((one) => one.symbol.toUpperCase() === name)
      if (!market) {
        // Its page knows where else it is traded.
        const page = { tokenKey: `perp:${name}`, symbol: name, chain: null, hint: 'perp' }
        return navigate('TokenDetail', page)
      }
      setOrder((last) => ({
        number: (last?.number ?? 0) + 1,
        visible: true,
        market,
        firstSide: side,
      }))
    } catch (error) {
      if (isFocused()) toast(humanError(error))
    }
  }

  return {
    openContract,
    perpSheet: order && (
      <ContractOrderSheet
        key={order.number}
        visible={order.visible}
        market={order.market}
        firstSide={order.firstSide}
        onClose={() => setOrder({ ...order, visible: false })}
      />
    ),
  }
}
