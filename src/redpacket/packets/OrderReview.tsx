/*
 * Sums up a finished order before the user pays: amount, value, contract, network, conditions and
 * fee. It only reads the order and the session's balances; the button that pays belongs to the
 * parent. The warnings inform but don't block, and links that lead elsewhere call `onLeave`.
 */
import { StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { stablecoinAt } from '../../chains/stablecoinAt'
import { shortAddress } from '../../format/shortAddress'
import { fmtT, useT } from '../../i18n/i18n'
import { navigationRef } from '../../navigation/navigationRef'
import { ErrorText } from '../../ui/ErrorText'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { color, ff } from '../../ui/theme'
import { FeeHelpNote } from '../../wallet/fees/FeeHelpNote'
import type { FeeHelp } from '../../wallet/fees/feeHelp'
import { formatUnitsStr } from './amounts'
import { isBalanceTooLow, valueText } from './draft'
import { modeText, RP } from './looks'
import { LIFETIMES, type PacketOrder } from './usePacketDraft'

type Props = { order: PacketOrder; help?: FeeHelp; onLeave: () => void }

/** The confirmation before the payment. */
export function OrderReview({ order, help, onLeave }: Props) {
  const t = useT()
  const balances = useSession((session) => session.balances)
  const { request, chain, token, total } = order
  // Finds the label for the chosen number of seconds; a lifetime that isn't in `LIFETIMES` would
  // leave the text empty.
  const lifetime = LIFETIMES.find(({ seconds }) => seconds === request.expiresIn)
  const conditions = (request.requirements ?? []).map(({ type }) =>
    t(type === 'follow' ? '关注我' : '加入本群'),
  )
  const value = valueText(balances, token, total)
  // Judged by the contract address and not by the symbol, so a token that merely calls itself a
  // stablecoin still gets the large value and its contract line.
  const isDollar = !!stablecoinAt(token.address)
  // Shared by the amount and its value, so both keep the same size and shrink down to half to fit
  // on one line.
  const amountStyle = {
    numberOfLines: 1,
    adjustsFontSizeToFit: true,
    minimumFontScale: 0.5,
    style: styles.total,
  }

  // `total` is in base units and needs the token's decimals to be readable. The line with the
  // network grows with the order: a direct message for one person shows the network alone, while a
  // group packet with 5 shares adds the mode and "5 个红包". A native coin has no address and
  // therefore no contract line.
  return (
    <View style={{ gap: 8, alignItems: 'center' }}>
      <Text {...amountStyle} testID="redpacket-total">
        {`${formatUnitsStr(total, token.decimals)} ${token.symbol}`}
      </Text>
      {/* Same size as the amount, so that 20 ETH isn't mistaken for 20 dollars. */}
      {!!value && <Text {...(isDollar ? { style: styles.line } : amountStyle)}>{value}</Text>}
      {/* Shows the contract, because the service could give an expensive token the name of a cheap one. */}
      {!!token.address && !isDollar && (
        <Text style={styles.line}>{`${t('合约地址')}: ${shortAddress(token.address)}`}</Text>
      )}
      <Text style={styles.line}>
        {[
          chain.name,
          ...(request.scene === 'dm' ? [] : [t(modeText(request.mode))]),
          ...(request.count > 1 ? [fmtT(t('{n} 个红包'), { n: request.count })] : []),
        ].join(' · ')}
      </Text>
      <Text style={styles.line}>{`${t('有效期')} ${t(lifetime?.label ?? '')}`}</Text>
      {conditions.length > 0 && (
        <Text style={styles.line}>{`${t('领取条件')}: ${conditions.join(' · ')}`}</Text>
      )}
      <FeeHelpNote chain={chain.chain} help={help} style={styles.note} onLeave={onLeave}>
        {fmtT(t('转账需要少量 {c} 作为网络费(由你的钱包支付)'), { c: chain.nativeSymbol })}
      </FeeHelpNote>
      {isBalanceTooLow(balances, token, total) && (
        <>
          <ErrorText text={t('钱包余额可能不足')} style={styles.note} />
          <LinkButton
            label={fmtT(t('接收 {c}'), { c: token.symbol })}
            onPress={() => {
              // Called before navigating, so that the parent can put this view away before the
              // receive screen opens.
              onLeave()
              navigationRef.navigate('Receive', { chain: chain.chain, symbol: token.symbol })
            }}
          />
        </>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  total: { fontFamily: ff.display, fontSize: 34, color: RP.red, maxWidth: '100%' },
  line: { fontSize: 14, lineHeight: 20, color: color.text, textAlign: 'center' },
  note: { fontSize: 13, lineHeight: 19, color: color.muted, textAlign: 'center' },
})
