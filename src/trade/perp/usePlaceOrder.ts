import { ApiError } from '../../api/ApiError'
import { useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { directionOf, NO_MARGIN, type Order, placeOrder } from './order'
import { tellRefusal } from './tellRefusal'
import { useWrite } from './useWrite'

/** Places orders and tells the user how that went. */
export function usePlaceOrder(reload: () => void, onTopUp: () => void) {
  const t = useT()
  const { write, running } = useWrite(reload)

  /** Answers whether the exchange took it. */
  function place(order: Order): Promise<boolean> {
    const { symbol, type, leverage, reduceOnly } = order
    // Before the first login nobody knows how much margin there is.
    const lacksMargin = (error: unknown) => {
      const isSo = !reduceOnly && error instanceof ApiError && error.code === 'MARGIN'
      if (isSo) tellRefusal(NO_MARGIN, t, onTopUp)
      return isSo
    }
    const send = async () => {
      const isGuarded = await placeOrder(order)
      const direction = t(directionOf(order))
      const what = `${symbol} · ${reduceOnly ? direction : `${direction} ${leverage}x`}`
      Alert.alert(
        t(reduceOnly ? '平仓已提交' : type === 'twap' ? '拆单已提交' : '合约开仓已提交'),
        isGuarded ? what : `${what}\n${t('止盈止损未能设置,请在持仓中重新设置。')}`,
      )
    }
    return write('order', reduceOnly ? '平仓失败' : '开仓失败', send, lacksMargin)
  }

  return { place, isPlacing: running !== null }
}
