/*
 * Puts the withdrawal of one balance into a sheet: the amount, the network and the steps.
 * `ClaimSheet` decides whether there is anything to show, and the inner `Withdrawal` runs
 * `useWithdrawal` and hands its whole result to `WithdrawalSteps`.
 */
import { StyleSheet } from 'react-native'
import type { RedpacketBalance, RedpacketClaim } from '../../api/redpacket'
import { useT } from '../../i18n/i18n'
import { Sheet } from '../../ui/Sheet'
import { OneLine, Text } from '../../ui/Text'
import { color, ff } from '../../ui/theme'
import { formatUnitsStr } from './amounts'
import { useWithdrawal } from './useWithdrawal'
import { WithdrawalSteps } from './WithdrawalSteps'

type Props = {
  visible: boolean
  /** The sheet is hidden without it. */
  item: RedpacketBalance | null
  /** A pending withdrawal of this balance. */
  resume: RedpacketClaim | null
  onClose: () => void
}

/** Withdraws a red-packet balance to a wallet. The sheet can be closed at any time. */
export function ClaimSheet({ visible, item, resume, onClose }: Props) {
  const t = useT()
  return (
    <Sheet visible={visible && !!item} onClose={onClose} title={t('提取到钱包')} scroll>
      {item && <Withdrawal balance={item} resumed={resume} onClose={onClose} />}
    </Sheet>
  )
}

type WithdrawalProps = {
  balance: RedpacketBalance
  resumed: RedpacketClaim | null
  onClose: () => void
}

/**
 * Separate from `ClaimSheet` so that the hook always gets a real balance. When `item` becomes null
 * this component unmounts, and the hook's local state goes with it.
 */
function Withdrawal({ balance, resumed, onClose }: WithdrawalProps) {
  const withdrawal = useWithdrawal(balance, resumed)
  const { symbol, decimals, available, chainName } = balance
  // A claim has its own fixed amount, which takes precedence: once a withdrawal is under way,
  // `available` may no longer include it.
  const amount = withdrawal.claim?.amount ?? available
  return (
    <>
      <OneLine fit={0.5} style={styles.amount} testID="withdrawal-amount">
        {`${formatUnitsStr(amount, decimals)} ${symbol}`}
      </OneLine>
      <Text style={styles.chain}>{chainName}</Text>
      <WithdrawalSteps {...withdrawal} balance={balance} onClose={onClose} />
    </>
  )
}

const styles = StyleSheet.create({
  amount: { fontFamily: ff.display, fontSize: 34, color: color.text, textAlign: 'center' },
  chain: { fontSize: 13, color: color.muted, textAlign: 'center', marginBottom: 14 },
})
