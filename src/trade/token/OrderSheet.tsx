/*
 * Shows the order form for one token and leaves the order's state and actions to `useSpotOrder`.
 * Typing, share chips and the side switch call into that hook, and its route, balance and notices
 * come back as the rows, footer and button of the sheet. The hook learns whether the sheet is
 * visible and gets `onClose` as its completion callback. While an order is busy, the inputs are
 * locked and the sheet ignores requests to close.
 */
import { StyleSheet } from 'react-native'
import { getChain } from '../../chains/catalogue'
import { TokenLogo } from '../../chains/logos/TokenLogo'
import { stablecoinAt } from '../../chains/stablecoinAt'
import { shortAddress } from '../../format/shortAddress'
import { fmtT, useT } from '../../i18n/i18n'
import { LinkButton } from '../../ui/LinkButton'
import { Sheet } from '../../ui/Sheet'
import { Segmented } from '../../ui/segments'
import { Text } from '../../ui/Text'
import { TextInput } from '../../ui/TextInput'
import { TR, tc } from '../../ui/tradePalette'
import { FieldLabel } from '../../ui/walletKit'
import { FeeCoinNotice } from '../../wallet/fees/FeeCoinNotice'
import { useBalanceFormat } from '../../wallet/TotalValue'
import { Chips } from '../Chips'
import { CostRow, FeeRows, ImpactRow } from '../swap/CostRows'
import { isFeeHigh } from '../swap/fees'
import { amountFigure } from '../swap/rateText'
import type { Side } from './spotOrder'
import type { TradeTarget } from './tokenTarget'
import { useSpotOrder } from './useSpotOrder'
import type { TokenPage } from './useTokenPage'

type Props = {
  visible: boolean
  onClose: () => void
  target: TradeTarget
  initialSide: Side
  page: Pick<TokenPage, 'symbol' | 'logoUrl' | 'isFalse'>
}

/**
 * Percentages of the available balance. 100 is labelled as the maximum, but takes the same `fill`
 * path as the others.
 */
const SHARES = [25, 50, 75, 100]

/** Buys or sells a token for stablecoins on its own chain. */
export function OrderSheet({ visible, onClose, target, initialSide, page }: Props) {
  const t = useT()
  const heldFigure = useBalanceFormat()
  const { symbol, logoUrl, isFalse } = page
  const { contract } = target
  // `initialSide` is only handed over here. From then on the side is read from `order`, since the
  // user can switch it.
  const order = useSpotOrder(target, { initialSide, isShown: visible, onDone: onClose })
  // `paidSymbol` names what leaves the wallet, so it labels the amount field and the available
  // balance on both sides.
  const { side, busy, route, paidSymbol, available, tooMuch } = order
  const isBuy = side === 'buy'

  // The first match wins, so the order matters: the token list's loading and failure texts come
  // before the checks of tradability and balance. A failed list therefore reads as a failure and
  // not as an unsupported token.
  const action = () => {
    if (order.tokens === 'loading') return t('加载中…')
    if (order.tokens === 'failed') return t('加载失败,请重试')
    if (!order.isTradable) return t('暂不支持')
    if (tooMuch) return fmtT(t('{sym} 余额不足'), { sym: paidSymbol })
    return fmtT(t(isBuy ? '买入 {sym}' : '卖出 {sym}'), { sym: symbol })
  }
  // While a quote is being asked for, a route that is still held isn't shown, so an old amount
  // can't pass for the new one. A route without a readable amount shows as 0.
  const expected = () => {
    if (order.isAsking) return t('报价中…')
    if (!route) return '--'
    return `${amountFigure(route.amountOutReadable ?? 0)} ${order.receivedSymbol}`
  }

  // After a failed token load the button stays enabled, because it then reloads the list instead
  // of submitting. In the footer the fee coin notice replaces the other texts, and progress takes
  // precedence over a notice. The link for getting funds compares the formatted balance with '0',
  // so it depends on what the user sees. A sponsorship hint suppresses the warning about a high
  // fee.
  return (
    <Sheet
      visible={visible}
      onClose={busy ? () => {} : onClose}
      title={isFalse ? `${symbol} · ${t('未验证')}` : symbol}
      logo={<TokenLogo symbol={symbol} uri={logoUrl} verified={!isFalse} size={26} />}
      contextLabel={getChain(target.chain)?.name}
      scroll
      foot={
        order.needsCoin ? (
          <FeeCoinNotice
            chain={target.chain}
            hasGasBalance={order.sponsorship.offered}
            onLeave={onClose}
          />
        ) : (
          !!(order.progress || order.notice) && (
            <Text
              aria-live="polite"
              style={[styles.line, { color: order.progress ? tc.sub : tc.sell }]}
            >
              {order.progress || order.notice}
            </Text>
          )
        )
      }
      cta={action()}
      onCta={order.tokens === 'failed' ? order.loadTokens : order.submit}
      ctaDisabled={!order.isReady && order.tokens !== 'failed'}
      ctaLoading={busy}
      ctaTone={side}
    >
      <Segmented
        style={{ marginBottom: 18 }}
        value={side}
        onChange={order.switchTo}
        color={tc[side]}
        options={[
          { key: 'buy', label: t('买入'), disabled: busy },
          { key: 'sell', label: t('卖出'), disabled: busy },
        ]}
      />

      <FieldLabel>{`${t(isBuy ? '支付' : '卖出数量')} · ${paidSymbol}`}</FieldLabel>
      <TextInput
        testID="order-amount"
        aria-label={t(isBuy ? '支付' : '卖出数量')}
        keyboardType="decimal-pad"
        placeholder="0.0"
        placeholderTextColor={tc.sub}
        editable={!busy}
        value={order.typed}
        onChangeText={order.type}
        style={[styles.amount, { color: tc.text, backgroundColor: tc.inputBg }]}
      />
      <Chips
        style={{ marginBottom: 10 }}
        disabled={busy}
        chips={SHARES.map((percent) => ({
          label: percent === 100 ? t('最大') : `${percent}%`,
          // Passes a whole percentage such as 25, not the fraction 0.25.
          onPress: () => order.fill(percent),
        }))}
      />

      <CostRow label={t('可用')} color={tooMuch ? tc.sell : undefined}>
        {`${heldFigure(available)} ${paidSymbol}`}
      </CostRow>
      {isBuy && order.isTradable && heldFigure(available) === '0' && (
        <LinkButton
          label={
            order.ownsNothing
              ? fmtT(t('接收 {c}'), { c: paidSymbol })
              : t('用其他币或其他网络的钱购买')
          }
          onPress={order.ownsNothing ? order.receive : order.goToSwap}
        />
      )}
      <CostRow label={t('预计获得')}>{expected()}</CostRow>
      {/* The service names the token, and could show an expensive one under the name of a cheap one. */}
      {contract !== 'native' && !stablecoinAt(contract) && (
        <CostRow label={t('代币合约地址')}>{shortAddress(contract)}</CostRow>
      )}
      {route && <ImpactRow route={route} />}
      {route && <FeeRows route={route} sponsorship={order.sponsorship} />}
      {!!order.sponsorHint && (
        <Text style={[styles.line, { color: tc.sub }]}>{t(order.sponsorHint)}</Text>
      )}
      {!order.sponsorHint && route && isFeeHigh(route) && (
        <Text style={[styles.line, { color: tc.sell }]}>{t('网络费超过支付金额的十分之一')}</Text>
      )}
      <Text style={[styles.line, { color: tc.sub }]}>{t('交易经聚合器路由,非托管自签名。')}</Text>
    </Sheet>
  )
}

/**
 * Palette colours are added inline at the elements, so these styles hold only measures.
 */
const styles = StyleSheet.create({
  amount: {
    borderRadius: TR.radius.chip,
    paddingHorizontal: 14,
    paddingVertical: 12,
    fontSize: 22,
  },
  line: { marginTop: 8, fontSize: 12, lineHeight: 17 },
})
