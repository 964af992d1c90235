/*
 * Tells the user in red that the coin for the network fee is missing, and offers up to three ways
 * to get it. The links for the gas pack, receiving and swapping each have their own condition, so
 * the row can be empty. Each press goes through `leaveFor`, which closes the sheet and then
 * navigates. An absent fee or a fee of 0 gives the text without an amount.
 */
import { StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { dispSym, getChain } from '../../chains/catalogue'
import { isAlive } from '../../chains/chainTable'
import { swapChains } from '../../chains/swapChains'
import { formatCost } from '../../format/amounts'
import { fmtT, useT } from '../../i18n/i18n'
import { navigationRef } from '../../navigation/navigationRef'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { tc } from '../../ui/tradePalette'

type Props = {
  chain: string
  /** In the chain's coin; absent if unknown. */
  fee?: number
  /** The gas balance can pay fees on this chain. */
  hasGasBalance: boolean
  /** Closes the surrounding sheet. */
  onLeave?: () => void
}

/** The swap fees would use up smaller amounts. */
const MIN_USD = 2

const canSwap = (chain: string) => swapChains().includes(chain)

/** Shown if the coin for the network fee is missing, with ways to get it. */
export function FeeCoinNotice({ chain, fee, hasGasBalance, onLeave }: Props) {
  const t = useT()
  // The raw symbol goes into the navigation parameters, and its display form only into texts. An
  // unknown chain gives an empty symbol.
  const symbol = getChain(chain)?.native ?? ''
  const coin = dispSym(symbol)

  // One row must reach the minimum by itself: two rows of 1.50 USD on other chains don't count,
  // although they add up to 3.
  const hasMoneyElsewhere = useSession(({ balances }) =>
    balances.some((row) => row.chain !== chain && row.usd >= MIN_USD && canSwap(row.chain)),
  )

  const leaveFor = (open: () => void) => () => {
    onLeave?.()
    open()
  }

  return (
    <View testID="fee-coin-missing">
      <Text style={{ fontSize: 13, lineHeight: 19, color: tc.sell }}>
        {fee
          ? fmtT(t('{c} 不足以支付网络费,大约需要 {a} {c}。'), { c: coin, a: formatCost(fee) })
          : fmtT(t('需要少量 {sym} 支付网络手续费(gas)'), { sym: coin })}
      </Text>
      <View style={styles.ways}>
        {hasGasBalance && (
          <LinkButton
            label={t('充值 Gas 费包')}
            onPress={leaveFor(() => navigationRef.navigate('GasPack'))}
            testID="fee-coin-gas"
          />
        )}
        {isAlive(chain) && (
          <LinkButton
            label={fmtT(t('接收 {c}'), { c: coin })}
            onPress={leaveFor(() => navigationRef.navigate('Receive', { chain, symbol }))}
          />
        )}
        {hasMoneyElsewhere && canSwap(chain) && (
          <LinkButton
            label={fmtT(t('用其他网络的钱换 {c}'), { c: coin })}
            onPress={leaveFor(() => {
              const params = { seg: 'swap', swapToChain: chain, swapToSym: symbol } as const
              // The time makes the parameters differ at each press, even for the same chain and
              // coin.
              const screen = { screen: 'trade', params: { ...params, _ts: Date.now() } } as const
              // With `pop`, the navigator goes back to an existing `Tabs` screen instead of adding
              // a second one.
              navigationRef.navigate('Tabs', screen, { pop: true })
            })}
            testID="fee-coin-swap"
          />
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  ways: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 24 },
})
