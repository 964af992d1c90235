import { useNavigation } from '@react-navigation/native'
import { humanError } from '../../ui/humanError'
import { toast } from '../../ui/toast'
import { osdexSymbols } from '../exchange/markets'
import type { PerpSymbol } from '../exchange/records'
import { useOpened } from '../useOpened'
import { ContractOrderSheet } from './ContractOrderSheet'
import type { Side } from './order'
import { perpNameFrom } from './perpNameFrom'

/** Opens the order form for a market. The screen has to render `sheet`. */
export function useContractSheet() {
  const { opened, open, close } = useOpened<{ market: PerpSymbol; firstSide?: Side }>()
  return {
    open,
    sheet: opened && (
      <ContractOrderSheet
        key={opened.number}
        visible={opened.visible}
        {...opened.subject}
        onClose={close}
      />
    ),
  }
}

/** Opens the order form for a token that a screen shows. The screen has to render `perpSheet`. */
export function usePerpSheet() {
  const { navigate, isFocused } = useNavigation()
  const { open, sheet: perpSheet } = useContractSheet()

  async function openContract(tokenKey?: string | null, symbol?: string | null, firstSide?: Side) {
    const name = perpNameFrom(tokenKey, symbol)
    if (!name) return
    try {
      const markets = await osdexSymbols()
      if (!isFocused()) return // the user has left the screen
      const market = markets.find((candidate) => candidate.symbol.toUpperCase() === name)
      if (market) return open({ market, firstSide })
      // The token's page links to another exchange.
      const page = { tokenKey: `perp:${name}`, symbol: name, chain: null, hint: 'perp' }
      navigate('TokenDetail', page)
    } catch (error) {
      if (isFocused()) toast(humanError(error))
    }
  }

  return { openContract, perpSheet }
}
