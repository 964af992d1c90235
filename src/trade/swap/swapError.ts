/*
 * Picks the one message to show when a swap can't go ahead, as a title and a text translated
 * through `t`. An unsupported route kind is checked first, then the shortage that the caller has
 * already worked out, so no balances are compared here.
 */
import type { SwapRoute, SwapToken } from '../../api/wallet'
import { dispSym, getChain } from '../../chains/catalogue'
import { formatBalance } from '../../format/amounts'
import { fmtT } from '../../i18n/i18n'
import { webHost } from '../../platform/settings'
import { canExec } from './engine'
import { nativeSymbol, type Shortage } from './fees'

type Swap = {
  route: SwapRoute
  chain: string
  isCross: boolean
  token: SwapToken | null
  balance: string
  shortage: Shortage
  reserve: string
}

/** Returns why a swap can't be sent, or null. The balance may have changed since the review opened. */
export function swapError(swap: Swap, t: (text: string) => string) {
  const { route, chain, isCross, token, balance, shortage, reserve } = swap
  if (!canExec(route.kind)) {
    const text = t('该路由类型暂未在 App 内执行,请用网页版 {host}')
    return { title: t('暂不支持'), text: fmtT(text, { host: new URL(webHost).host }) }
  }
  switch (shortage) {
    case 'none':
      return null
    case 'token': {
      const text = fmtT(t('{chain} {sym} 可用 {amount}'), {
        chain: getChain(chain)?.name ?? chain,
        sym: dispSym(token?.symbol),
        amount: formatBalance(balance),
      })
      return { title: t('余额不足'), text }
    }
    case 'fee': {
      const sym = nativeSymbol(chain)
      // Both texts are keys for `t`, so their placeholders are filled only after the translation.
      // With a reserve of 0.01 and the symbol ETH, `{amt}` becomes "0.01 ETH" and `{sym}` becomes
      // "ETH".
      const text =
        isCross && token?.isNative
          ? '跨链需为网络费与桥接临时账户租金预留约 {amt},请减少金额或向该地址充值后重试'
          : '需要少量 {sym} 支付网络手续费(gas)'
      return { title: t('手续费不足'), text: fmtT(t(text), { amt: `${reserve} ${sym}`, sym }) }
    }
  }
}
