/*
 * Shows the terms of a swap in a sheet and offers to confirm them while the price is valid. A
 * countdown runs while the sheet is open with a route, and starts again when the route id changes.
 * Its seconds choose both the text and the action of the button: above zero it confirms, at zero
 * it asks for a new quote. Until there is a route, a spinner stands in for the terms. The terms
 * combine the reviewed route with the amount, tokens and slippage of the swap object.
 */
import { useEffect, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { usePreloadSigning } from '../../account/keys/usePreloadSigning'
import type { SwapRoute } from '../../api/wallet'
import { dispSym, getChain } from '../../chains/catalogue'
import { stablecoinAt } from '../../chains/stablecoinAt'
import { formatBalance } from '../../format/amounts'
import { shortAddress } from '../../format/shortAddress'
import { twoDigits } from '../../format/times'
import { fmtT, useT } from '../../i18n/i18n'
import { CheckRow } from '../../ui/CheckRow'
import { Icon } from '../../ui/Icon'
import { Risks } from '../../ui/Risks'
import { Sheet } from '../../ui/Sheet'
import { OneLine, Text } from '../../ui/Text'
import { inRow } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import { CostRow, FeeRows, ImpactRow } from './CostRows'
import { isFeeHigh, sponsorshipText } from './fees'
import { amountFigure, priceFigure } from './rateText'
import { percentOf } from './SlippageSheet'
import { minReceived } from './swapTerms'
import { isNative } from './tokens'
import { QUOTE_LIFETIME_MS } from './useQuote'
import type { Swap } from './useSwap'

/** Returns for how many seconds the displayed price is valid. */
function useSecondsLeft(isShown: boolean, routeId?: string): number {
  // The full lifetime stands here until the effect sets a value for the first route.
  const [left, setLeft] = useState(QUOTE_LIFETIME_MS / 1000)
  useEffect(() => {
    // Without a route there is no price to expire, so no timer runs.
    if (!isShown || !routeId) return
    // Keeps the end as a point in time, and each tick computes the rest from the clock. Counting
    // down by one instead would make the price seem valid for too long whenever ticks come late,
    // such as after the app was in the background.
    const until = Date.now() + QUOTE_LIFETIME_MS
    // Rounds up, so that 0, which the sheet takes as expired, appears only when the time is over:
    // 1400 ms left gives 2, 400 ms gives 1. Late ticks would give negative numbers without the
    // lower limit.
    const tick = () => setLeft(Math.max(0, Math.ceil((until - Date.now()) / 1000)))
    // The interval first fires after a second; without this call the number of the previous route
    // would stay until then.
    tick()
    const timer = setInterval(tick, 1000)
    return () => clearInterval(timer)
  }, [isShown, routeId])
  return left
}

/**
 * From 60 seconds on, the text counts in minutes, rounded up: 59 stays 59 seconds, 61 becomes 2
 * minutes. A missing or zero estimate is shown as 30 seconds.
 */
function durationText(t: (text: string) => string, seconds = 0): string {
  return seconds >= 60
    ? fmtT(t('约 {n} 分钟'), { n: Math.ceil(seconds / 60) })
    : fmtT(t('约 {n} 秒'), { n: seconds || 30 })
}

/** Shows what the swap brings and costs before it is signed. */
export function ReviewSheet({ swap }: { swap: Swap }) {
  const t = useT()
  const { reviewing, reviewedRoute: route, sponsorship } = swap
  const secondsLeft = useSecondsLeft(reviewing, route?.route_id)
  usePreloadSigning(reviewing && swap.pay.chain)
  // A sponsored fee raises no warning. The warning is only information: the button works the same
  // with it.
  const isFeeTooDear = route && !sponsorship.isSponsored && isFeeHigh(route)

  return (
    <Sheet
      visible={reviewing}
      onClose={swap.closeReview}
      title={t('复核兑换')}
      scroll
      foot={isFeeTooDear && <Risks texts={['网络费超过支付金额的十分之一']} />}
      cta={
        route &&
        (secondsLeft
          ? `${t('确认兑换(Face ID)')} · 0:${twoDigits(secondsLeft)}`
          : t('报价已过期,点击刷新'))
      }
      onCta={secondsLeft ? swap.confirm : swap.ask}
    >
      {!route && <ActivityIndicator color={tc.link} style={{ paddingVertical: 40 }} />}
      {route && (
        <View style={{ gap: 12 }}>
          <Terms swap={swap} route={route} />

          <View style={styles.box}>
            <Icon name="shield" size={18} color={tc.buyOnTint} />
            <Text style={styles.boxText}>
              {t('链上自托管交易:资金在你的钱包与 DEX 合约间完成,Zelvian 不托管。')}
            </Text>
          </View>

          {sponsorship.offered && (
            <CheckRow
              on={sponsorship.isRequested}
              label={t('使用 Gas 代付')}
              hint={t(sponsorshipText(sponsorship.quote))}
              onToggle={sponsorship.setRequested}
              testID="swap-sponsor"
            />
          )}

          {swap.isCross && (
            <Text style={{ fontSize: 13, lineHeight: 19, color: tc.sub }}>
              {t('跨链需在源链发起交易,资金经桥到达目标链;到账前请勿重复操作。')}
            </Text>
          )}
        </View>
      )}
    </Sheet>
  )
}

/**
 * Lists the terms for a route that is already there. The rate is the price of one received coin in
 * paid coins: paying 100 for 0.5 shows 1 = 200.
 */
function Terms({ swap, route }: { swap: Swap; route: SwapRoute }) {
  const t = useT()
  const { amount, slippageBps } = swap
  const paid = dispSym(swap.pay.token?.symbol)
  const received = dispSym(swap.receive.token?.symbol)
  const amountOut = route.amountOutReadable ?? 0
  // The order is pay, then receive. The amounts use it by index and the route row joins it with an
  // arrow, so it must not change. A chain without a name in the catalogue appears under its key.
  const networks = [swap.pay, swap.receive].map(({ chain }) => getChain(chain)?.name ?? chain)
  // A bridge can have the same coin on both sides, so the network is named as well.
  const amountOn = (chain = '', amount: string) =>
    swap.isCross ? fmtT(t('{chain} 上的 {amount}'), { amount: amount, chain }) : amount
  // The name of the network makes the text longer, so a cross-chain amount may take a second line.
  const lines = swap.isCross ? 2 : 1

  return (
    <View style={{ gap: 4 }}>
      <View style={[styles.panel, { backgroundColor: tc.btnBlue }]}>
        <PanelRow label={t('你支付')} lines={lines}>
          {amountOn(networks[0], `${formatBalance(amount, 18)} ${paid}`)}
        </PanelRow>
        <PanelRow
          label={fmtT(t('你收到(最少 {n})'), { n: amountFigure(minReceived(route, slippageBps)) })}
          lines={lines}
        >
          {amountOn(networks[1], `≈\u00a0${amountFigure(amountOut)} ${received}`)}
        </PanelRow>
      </View>
      {/* Show the contract, because the service names the tokens and could show an expensive one under a cheap one's name. */}
      {[swap.pay, swap.receive].map(({ chain, token }) => {
        // Only an explicit false counts; a token whose verified is undefined gets no warning
        // colour.
        const isFake = token?.verified === false
        // A missing token counts as known, so that it gets no row and token.address is never read
        // from it. A verified coin that is neither native nor a listed stablecoin still shows its
        // address, in the normal colour.
        const isKnown = !token || isNative(token) || stablecoinAt(token.address)
        return (
          (isFake || !isKnown) && (
            <CostRow
              key={`${chain} ${token.address}`}
              label={t('代币合约地址')}
              color={isFake ? tc.sell : undefined}
            >
              {[shortAddress(token.address), ...(isFake ? [t('未验证')] : [])].join(' · ')}
            </CostRow>
          )
        )
      })}
      <CostRow label={t('汇率')}>
        {`1 ${received} = ${priceFigure(Number(amount) / amountOut)} ${paid}`}
      </CostRow>
      <ImpactRow route={route} />
      <CostRow label={t('最大滑点')}>{percentOf(slippageBps)}</CostRow>
      <FeeRows route={route} sponsorship={swap.sponsorship} />
      <CostRow label={t('路由')}>
        {`${(swap.isCross ? networks : [paid, received]).join(' → ')} · ${route.provider}`}
      </CostRow>
      <CostRow label={t('预计耗时')}>{durationText(t, route.etaSec)}</CostRow>
    </View>
  )
}

type PanelRowProps = { label: string; lines: number; children: string }

/**
 * The label gives way to the amount: it may shrink and wrap, while the amount keeps its width up
 * to 62% of the row.
 */
function PanelRow({ label, lines, children }: PanelRowProps) {
  return (
    <View style={styles.row}>
      <Text style={{ flexShrink: 1, fontSize: 13, color: tc.onBlue }}>{label}</Text>
      <OneLine numberOfLines={lines} fit={0.6} style={styles.big}>
        {children}
      </OneLine>
    </View>
  )
}

const styles = StyleSheet.create({
  panel: { borderRadius: TR.radius.card, padding: 16, gap: 12, marginBottom: 6 },
  row: { ...inRow, justifyContent: 'space-between', gap: 12 },
  big: {
    flexShrink: 0,
    maxWidth: '62%',
    fontSize: 16,
    fontWeight: '800',
    textAlign: 'right',
    color: tc.onBlue,
  },
  box: { ...inRow, gap: 10, borderRadius: TR.radius.card, padding: 14, backgroundColor: tc.safeBg },
  boxText: { flex: 1, fontSize: 13, lineHeight: 19, color: tc.buyOnTint },
})
