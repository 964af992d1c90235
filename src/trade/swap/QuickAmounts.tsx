/*
 * Builds the chips that hand a ready amount to onFill: fixed amounts for a stablecoin, shares of
 * the spendable balance for another coin, and the whole balance in both cases.
 */
import { memo } from 'react'
import { formatBalance } from '../../format/amounts'
import { useT } from '../../i18n/i18n'
import { isStableSymbol } from '../../wallet/config/clientConfig'
import { Chips } from '../Chips'
import { isPositive, shareOf } from './amountEntry'

type Props = { symbol?: string; spendable: string; onFill: (amount: string) => void }

const DOLLARS = ['100', '500', '1000']
const PERCENTS = [25, 50, 75]

/** Fills in usual amounts: round amounts of stablecoins, percentages of other coins. */
export const QuickAmounts = memo(function QuickAmounts({ symbol, spendable, onFill }: Props) {
  const t = useT()
  const share = (percent: number) => () => {
    // With nothing to spend the share isn't positive, and the tap then leaves the typed amount
    // alone.
    const amount = shareOf(spendable, percent)
    if (isPositive(amount)) onFill(amount)
  }
  // The fixed amounts go to onFill as they stand, whatever spendable is.
  const choices = isStableSymbol(symbol)
    ? DOLLARS.map((amount) => ({
        label: `$${formatBalance(amount)}`,
        onPress: () => onFill(amount),
      }))
    : PERCENTS.map((percent) => ({ label: `${percent}%`, onPress: share(percent) }))

  return <Chips chips={[...choices, { label: t('最大'), onPress: share(100) }]} />
})
