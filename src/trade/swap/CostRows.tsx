/*
 * Shows the costs of a swap route as rows of label and value. `ImpactRow` and `FeeRows` take their
 * figures from the route, and both draw through `CostRow`. A row whose figure is missing is left
 * out, so an unknown cost doesn't look like zero.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { SwapRoute } from '../../api/wallet'
import { formatCostDollars } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { OneLine, Text } from '../../ui/Text'
import { inRow } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { impactPercent, isHighImpact } from './priceImpact'

type Props = { label: string; color?: string; children: ReactNode }

/** A row with a label and a value. */
export function CostRow({ label, color, children }: Props) {
  return (
    <View style={styles.row}>
      <Text style={{ fontSize: 14, color: tc.sub }}>{label}</Text>
      <OneLine fit={0.75} style={[styles.value, { color: color ?? tc.text }]}>
        {children}
      </OneLine>
    </View>
  )
}

export function ImpactRow({ route }: { route: SwapRoute }) {
  const t = useT()
  const impact = impactPercent(route)
  // Compared with null because an impact of 0 is a real figure and shows as 0.00%. The colour
  // depends on the unrounded value.
  return (
    impact !== null && (
      <CostRow label={t('价格影响')} color={isHighImpact(impact) ? tc.sell : tc.buy}>
        {`${impact.toFixed(2)}%`}
      </CostRow>
    )
  )
}

type FeeProps = { route: SwapRoute; sponsorship: { isFree: boolean; chargeUsd?: number } }

/** The network fee and the service fee. Some providers return null for them. */
export function FeeRows({ route, sponsorship }: FeeProps) {
  const t = useT()
  const { gasUsd, feeUsd } = route
  // A sponsorship's charge takes precedence over the route's gas cost, even at 0: with `chargeUsd`
  // 0 and `gasUsd` 0.4, the result is 0. Only a missing charge falls back to `gasUsd`.
  const networkUsd = sponsorship.chargeUsd ?? gasUsd
  // The type checks let 0 through but not null or undefined. The label for a free network fee
  // therefore also needs a known number.
  return (
    <>
      {typeof networkUsd === 'number' && (
        <CostRow label={t('网络费')}>
          {sponsorship.isFree ? t('免费', '网络费免费') : formatCostDollars(networkUsd)}
        </CostRow>
      )}
      {typeof feeUsd === 'number' && (
        <CostRow label={t('服务费')}>{formatCostDollars(feeUsd)}</CostRow>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  row: { ...inRow, justifyContent: 'space-between', gap: 12, minHeight: 32 },
  value: { flexShrink: 1, fontSize: 14, fontWeight: '600' },
})
