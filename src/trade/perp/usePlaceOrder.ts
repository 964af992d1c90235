/*
 * Sends an order plan to the exchange and tells the user how it went. `place` passes `send` and
 * `onFailure` to `write`, which runs one action at a time, sees to the login first and schedules
 * `reload` once the order was attempted. `send` reports success itself; `onFailure` returns true
 * only for failures it has shown, and `write` reports the others.
 */
import { ApiError } from '../../api/ApiError'
import { useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { isResponseLost } from '../exchange/request'
import { directionOf, NO_MARGIN, type OrderPlan, placeOrder, wantsTpSl } from './order'
import { showOrderError } from './showOrderError'
import { UNKNOWN_OUTCOME, useExchangeAction } from './useExchangeAction'

/** Places orders, and shows the result. */
export function usePlaceOrder(reload: () => void, onTopUp: () => void) {
  const t = useT()
  const { write, running } = useExchangeAction(reload)

  /** Returns whether the exchange accepted the order. */
  function place(order: OrderPlan): Promise<boolean> {
    const { symbol, type, leverage, reduceOnly } = order
    function onFailure(error: unknown): boolean {
      // Before the first login, the available margin is unknown.
      if (!reduceOnly && error instanceof ApiError && error.code === 'MARGIN') {
        void showOrderError(NO_MARGIN, onTopUp)
        return true
      }
      // Without take profit or stop loss, the general message of `write` is enough. With them, the
      // order may have been filled while its triggers were never set, so the user is told to
      // check.
      if (!isResponseLost(error) || !wantsTpSl(order)) return false
      const warning = t('如果已经成交,仓位还没有止盈止损:请在持仓中设置。')
      void showMessage(t('交易所没有答复'), `${t(UNKNOWN_OUTCOME)}\n${warning}`)
      return true
    }
    const send = async () => {
      // False means that the order went in without its triggers. That isn't thrown, so `place`
      // still returns true and the order doesn't look like one to send again.
      const hasTriggers = await placeOrder(order)
      const direction = t(directionOf(order))
      const what = `${symbol} · ${reduceOnly ? direction : `${direction} ${leverage}x`}`
      if (hasTriggers) {
        const isSliced = type === 'twap'
        void showMessage(
          t(reduceOnly ? '平仓已提交' : isSliced ? '拆单已提交' : '合约开仓已提交'),
          what,
        )
      } else {
        const warning = t('委托已提交,但止盈止损未能设置。请在持仓中重新设置。')
        void showMessage(t('止盈止损未设置'), `${what}\n${warning}`)
      }
    }
    return write('order', reduceOnly ? '平仓失败' : '开仓失败', send, onFailure)
  }

  return { place, isPlacing: running !== null }
}
