import { amountLess, decimalText, fromBaseUnits, toBaseUnits } from '../../format/amounts'

const USDC_DECIMALS = 6

/** USDC of the exchange as exact text; sums of numbers may miss by a hair. */
export const usdcText = (value: number): string =>
  fromBaseUnits(
    toBaseUnits(decimalText(Math.max(0, value).toPrecision(15)) ?? '0', USDC_DECIMALS),
    USDC_DECIMALS,
  )

/** What can leave the account once the fee is paid. */
export const withdrawableAfter = (balance: number, fee: string) =>
  amountLess(usdcText(balance), fee)
