/*
 * Renders the main button of the swap form, with its label and action chosen from the state of
 * `swap`. The first check that applies decides, so their order matters: they go from what the user
 * has to enter, through login and balance, to what the quote has to bring. The review can be
 * opened only when none of them holds it back.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { fmtT, useT } from '../../i18n/i18n'
import { centred } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import { GradientButton } from '../../ui/walletKit'
import { FeeCoinNotice } from '../../wallet/fees/FeeCoinNotice'
import { isPositive } from './amountEntry'
import { canExec } from './engine'
import { nativeSymbol } from './fees'
import { sameToken } from './pair'
import type { Swap } from './useSwap'

/** Names what is missing, or opens the review. */
export function ActionButton({ swap }: { swap: Swap }) {
  const t = useT()
  const { pay, receive, amount, shortage, sponsorship, quote, route } = swap

  const off = (label: string) => <GradientButton label={label} disabled style={{ opacity: 0.75 }} />

  if (!isPositive(amount)) return off(t('输入金额'))
  if (swap.isGuest) return <GradientButton label={t('登录')} onPress={swap.signIn} />
  if (shortage === 'token') return off(fmtT(t('{sym} 余额不足'), { sym: pay.token?.symbol ?? '' }))
  if (sameToken(pay, receive)) return off(t('支付与接收币种相同'))
  // Has to come before the check for a route: a failed quote without a route would otherwise show
  // the spinner and offer no retry.
  if (quote.status === 'failed') return <GradientButton label={t('重试')} onPress={swap.ask} />
  if (!route) {
    return (
      <View style={[styles.waiting, { backgroundColor: tc.btnBlue }]} testID="swap-quoting">
        <ActivityIndicator color={tc.onBlue} />
      </View>
    )
  }
  if (!canExec(route.kind)) return off(t('该路由请用网页版'))
  // The user can switch the sponsorship on in the review.
  const isSwitchedOff = sponsorship.offered && !sponsorship.isRequested
  // A fee shortage doesn't block the review while an offered sponsorship is switched off, since
  // the switch is in there.
  if (shortage === 'fee' && !isSwitchedOff) {
    // The notice appears only if the token paid isn't the native coin and no sponsorship quote is
    // pending. Otherwise a disabled button names the coin that is short.
    if (!pay.token?.isNative && !sponsorship.quoting) {
      return <FeeCoinNotice chain={pay.chain} hasGasBalance={sponsorship.offered} />
    }
    return off(fmtT(t('{sym} 不足付 gas'), { sym: nativeSymbol(pay.chain) }))
  }
  return <GradientButton label={t('预览')} onPress={swap.review} />
}

const styles = StyleSheet.create({
  waiting: { ...centred, height: 54, borderRadius: TR.radius.pill, opacity: 0.6 },
})
