/*
 * Shows what a user holds of one token in red packets and offers to withdraw it. `isOff` decides
 * whether withdrawing is possible, and both the button here and `canWithdraw` rely on it, so the
 * two agree. A frozen balance gets a notice in place of the button.
 */
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import type { RedpacketBalance } from '../../api/redpacket'
import { formatDollars } from '../../format/figures'
import { fmtT, useT } from '../../i18n/i18n'
import { PillButton } from '../../ui/PillButton'
import { OneLine, Text } from '../../ui/Text'
import { color, ff, inRow, S } from '../../ui/theme'
import { useSingleTap } from '../../ui/useSingleTap'
import { baseUnits, fmtRpUnits } from './amounts'

/**
 * `memo` compares both props by identity, so a new `onOpen` function on each render of the parent
 * would render each row again.
 */
type Props = { b: RedpacketBalance; onOpen: (balance: RedpacketBalance) => void }

/**
 * Only an explicit false turns claiming off, a missing flag doesn't. A balance of 0 still counts
 * as on while `openClaim` is set, so that a withdrawal already begun can be continued.
 */
const isOff = ({ claimEnabled, available, openClaim }: RedpacketBalance) =>
  claimEnabled === false || (baseUnits(available) === 0n && !openClaim)

/**
 * Adds the frozen case, which `isOff` leaves out.
 */
export const canWithdraw = (balance: RedpacketBalance) => !balance.frozen && !isOff(balance)

/** The red-packet balance of one token. */
export const BalRow = memo(function BalRow({ b, onOpen }: Props) {
  const t = useT()
  const { symbol, decimals, available, locked, usd, openClaim } = b
  const open = useSingleTap(() => onOpen(b))

  return (
    <View style={[S.card, styles.row]}>
      <View style={{ flex: 1, gap: 3 }}>
        <OneLine style={S.name}>
          {symbol}
          <Text style={styles.note}>{` ${b.chainName ?? ''}`}</Text>
        </OneLine>
        <OneLine fit={0.5} style={styles.amount}>
          {fmtRpUnits(available, decimals, symbol)}
        </OneLine>
        {usd != null && <Text style={styles.note}>{`≈ ${formatDollars(usd)}`}</Text>}
        {baseUnits(locked) > 0n && (
          <Text style={styles.note}>
            {fmtT(t('领取中 {a}'), { a: fmtRpUnits(locked, decimals, symbol) })}
          </Text>
        )}
      </View>
      {b.frozen ? (
        <Text style={S.red}>{t('已冻结')}</Text>
      ) : (
        <PillButton label={t(openClaim ? '继续提取' : '提取')} disabled={isOff(b)} onPress={open} />
      )}
    </View>
  )
})

const styles = StyleSheet.create({
  row: { ...inRow, gap: 12 },
  amount: { fontFamily: ff.bold, fontSize: 22, color: color.text },
  note: { fontFamily: ff.body, fontSize: 13, color: color.muted },
})
