import { amountLess, decimalText, fromBaseUnits, toBaseUnits } from '../../format/amounts'

const USDC_DECIMALS = 6

/** Converts USDC amounts of the exchange to exact text, without rounding errors. */
export const usdcText = (value: number): string =>
  fromBaseUnits(
    toBaseUnits(decimalText(Math.max(0, value).toPrecision(15)) ?? '0', USDC_DECIMALS),
    USDC_DECIMALS,
  )

/** Returns the amount that can be withdrawn after the fee. */
export const withdrawableAfter = (balance: number, fee: string) =>
  amountLess(usdcText(balance), fee)
