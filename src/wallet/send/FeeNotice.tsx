/*
 * Shows the estimated network fee of a draft, the sponsoring choice and, if needed, a notice that
 * the fee can't be paid. The fee text is built by a function that the confirmation sheet uses too,
 * so both show it alike.
 */
import { View } from 'react-native'
import { dispSym } from '../../chains/catalogue'
import { formatCost } from '../../format/amounts'
import { formatCostDollars } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { tc } from '../../ui/tradePalette'
import type { FeeEstimate } from '../fees/estimateFee'
import { FeeCoinNotice } from '../fees/FeeCoinNotice'
import { SponsorChoice } from './SponsorChoice'
import type { SendDraft } from './useSendDraft'

/** Returns "≈ 0.000402 ETH ($1.28)", without dollars if the price is unknown. */
export function feeText({ amount, symbol }: FeeEstimate, usd = 0): string {
  // A missing price counts as 0, and 0 adds no brackets.
  const worth = usd > 0 ? ` (${formatCostDollars(usd)})` : ''
  return `≈ ${formatCost(amount)} ${dispSym(symbol)}${worth}`
}

export function FeeNotice({ draft }: { draft: SendDraft }) {
  const t = useT()
  const { fee, feeUsd, lacksFee, gas, asset } = draft
  // Without an estimate, the sponsoring choice is hidden too. Hooks must stay above this return.
  if (!fee) return null

  // The shortage notice waits until the gas quote has finished, so that it doesn't appear during
  // loading.
  return (
    <View style={{ gap: 10 }}>
      <View style={{ flexDirection: 'row', justifyContent: 'space-between', gap: 12 }}>
        <Text style={{ fontSize: 13, color: tc.sub }}>{t('网络手续费')}</Text>
        <Text
          style={{ flex: 1, textAlign: 'right', fontSize: 13, color: tc.text }}
          testID="send-fee"
        >
          {gas.isFree ? t('免费', '网络费免费') : feeText(fee, feeUsd)}
        </Text>
      </View>
      <SponsorChoice gas={gas} />
      {lacksFee && !gas.quoting && (
        <FeeCoinNotice chain={asset.chain} fee={fee.amount} hasGasBalance={gas.offered} />
      )}
    </View>
  )
}
