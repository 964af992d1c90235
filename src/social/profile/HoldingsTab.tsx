/*
 * Lists token holdings for the two kinds of profile. Another user's holdings come as published
 * quantities, while the user's own positions also get a cost, a share of the total and a realized
 * profit. Both lists end in the same row component, and an empty list gives a message instead.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import type { PnlSummary, ProfileStats } from '../../api/social'
import { networkName } from '../../chains/catalogue'
import { TokenLogo } from '../../chains/logos/TokenLogo'
import { fmtQty, formatPercent, signedUsd, usd } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { EmptyState } from '../../ui/EmptyState'
import { ItemRow } from '../../ui/ItemRow'
import { Text } from '../../ui/Text'
import { color } from '../../ui/theme'
import { Gain } from '../kit/Gain'
import { cleanSym } from '../kit/tokenTexts'
import { useTokenLink } from '../kit/useTokenLink'

/** The public holdings of another user. */
export function PublishedHoldings({ stats }: { stats?: ProfileStats }) {
  const t = useT()
  // Missing stats lead to an empty list without a mask, and so to the neutral message. The mask is
  // consulted only when there is nothing to list.
  const { holdings = [], holdingsMasked } = stats ?? {}
  if (holdings.length === 0) {
    return <EmptyState text={t(holdingsMasked ? '对方已隐藏持仓' : '暂无持仓')} />
  }
  // The index is the key because a symbol need not be unique: the same token can be held on two
  // networks.
  return holdings.map(({ symbol, chain, qty }, index) => (
    <HoldingRow key={index} symbol={symbol} about={networkName(chain)} amount={fmtQty(qty)} />
  ))
}

/** The user's own positions with their cost and profit. */
export function OwnPositions({ pnl }: { pnl?: PnlSummary }) {
  const t = useT()
  const linkTo = useTokenLink()
  // Quantity and price are converted, and anything that is not a number counts as 0, so one bad
  // entry cannot turn the total into NaN. A quantity of 2 at an average of 150 costs 300.
  const positions = (pnl?.positions ?? []).map((position) => ({
    ...position,
    cost: (Number(position.qty) || 0) * (Number(position.avgCostUsd) || 0),
  }))
  // The fallback of 1 avoids dividing 0 by 0 when no position has a cost. With costs of 300 and
  // 100 the total is 400, and the first position's share is 0.75.
  const total = positions.reduce((sum, { cost }) => sum + cost, 0) || 1
  if (positions.length === 0) {
    return <EmptyState text={t('还没有持仓,开始交易后这里会展示你的仓位。')} />
  }
  return positions.map((position, index) => {
    const { symbol, side, qty, avgCostUsd, realizedPnlUsd, cost } = position
    // Parts that do not apply are false and get filtered out before joining, so no stray
    // separators remain. The share is based on cost, not on the current market value. A position
    // without a link gets no press handler.
    return (
      <HoldingRow
        key={index}
        symbol={symbol}
        about={[
          // The side of a perpetual position. Tokens have none.
          side && t(side === 'short' ? '做空' : '做多'),
          qty > 0 && `${t('数量')} ${fmtQty(qty)}`,
          `${t('均价')} ${usd(avgCostUsd)}`,
        ]
          .filter(Boolean)
          .join(' · ')}
        amount={usd(cost)}
        onPress={linkTo(position)}
      >
        {formatPercent(cost / total, 1)}
        {!!realizedPnlUsd && ' '}
        {!!realizedPnlUsd && <Gain text={signedUsd(realizedPnlUsd)} />}
      </HoldingRow>
    )
  })
}

/**
 * Amounts arrive already formatted, because one list shows quantities and the other dollars.
 */
type RowProps = {
  symbol: string
  about?: string
  amount: string
  /** Shown below the amount. */
  children?: ReactNode
  onPress?: () => void
}

/**
 * The button role follows the handler, so a row that leads nowhere is not announced as a button.
 * The symbol is cleaned for both the logo and the title.
 */
const HoldingRow = ({ symbol, about, amount, children, onPress }: RowProps) => (
  <ItemRow
    role={onPress && 'button'}
    face={<TokenLogo symbol={cleanSym(symbol)} size={34} />}
    title={cleanSym(symbol)}
    about={about}
    lines={3}
    onPress={onPress}
    style={{ paddingVertical: 10 }}
  >
    <View style={{ alignItems: 'flex-end' }}>
      <Text style={{ fontSize: 14, fontWeight: '700' }}>{amount}</Text>
      {children && (
        <Text style={{ marginTop: 2, fontSize: 12, color: color.muted }}>{children}</Text>
      )}
    </View>
  </ItemRow>
)
