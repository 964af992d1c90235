/*
 * Renders a withdrawal from choosing an address to the final result. The step comes from
 * `useWithdrawal` through the props, and this component only maps it to texts and buttons, whose
 * handlers go back to the hook and move the withdrawal on. Small helpers build the recurring
 * pieces, so the cases read as lists of what is shown. The claim, with its address, voucher and
 * explorer link, may be missing, so the steps that use it check for it.
 */
import { useNavigation } from '@react-navigation/native'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import type { RedpacketBalance } from '../../api/redpacket'
import { formatDollars } from '../../format/figures'
import { recognizableAddress } from '../../format/shortAddress'
import { fmtT, useT } from '../../i18n/i18n'
import { openUrl } from '../../platform/links'
import { ErrorText } from '../../ui/ErrorText'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { color, ff, S } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { sponsorshipHint } from '../../wallet/send/rules/sponsorship'
import { usePayee } from '../usePayee'
import { AddressList } from './AddressList'
import type { useWithdrawal } from './useWithdrawal'

/**
 * Takes the hook's whole return value as props, so a changed field there shows up here as a type
 * error instead of going unnoticed.
 */
type Props = ReturnType<typeof useWithdrawal> & { balance: RedpacketBalance; onClose: () => void }

type ButtonState = { disabled?: boolean; loading?: boolean }

/** The content of the withdrawal sheet at each step. */
export function WithdrawalSteps(props: Props) {
  const t = useT()
  const { navigate } = useNavigation()
  const { step, claim, receivers, nativeSymbol, feeUsd, balance, onClose } = props
  const { start, sign, switchTo, reportAgain } = props
  // Looks up the wallet that belongs to the claim's address. `wallet` is empty if there is no
  // match, and the texts then show the address alone.
  const payee = usePayee(claim?.address)
  const { wallet } = payee
  // The fee pack is offered only from a total balance of one dollar.
  const canTopUp = useSession(({ totalUsd }) => totalUsd >= 1)
  // Serves as both condition and text: if set, it replaces the fee figures and the note about
  // paying the fee oneself.
  const sponsored = sponsorshipHint({ enabled: true }, props.sponsorship, false, t)

  const text = (source: string, values: Record<string, string> = {}) => (
    <Text style={styles.text}>{fmtT(t(source), values)}</Text>
  )
  const note = (source: string, values: Record<string, string> = {}) => (
    <Text style={styles.note}>{fmtT(t(source), values)}</Text>
  )
  const error = (sentence?: string) => <ErrorText text={sentence} style={styles.note} />
  const wait = (source: string) => (
    <>
      <ActivityIndicator color={color.primary} style={{ marginVertical: 8 }} />
      {text(source)}
    </>
  )
  // The state is spread last, so a step can disable the button or show it as loading without
  // another helper.
  const button = (label: string, onPress: () => void, state?: ButtonState) => (
    <GradientButton label={label} onPress={onPress} style={styles.button} {...state} />
  )
  /** Closes the sheet and opens the next screen. */
  const closeThen = (open: () => void) => () => {
    // The sheet closes first, so it doesn't stay open over the screen that follows.
    onClose()
    open()
  }
  const leave = (label = '关闭') => <LinkButton label={t(label)} onPress={onClose} />
  const receiver = recognizableAddress(claim?.address ?? '')
  // The fee can exceed half of a small amount.
  const isDear = !!feeUsd && feeUsd * 2 > (balance.usd || Infinity)
  // Hidden if the fee is sponsored, unknown or zero. With a balance of $1.00, a fee of $0.60
  // doubles to 1.20 and gets the red warning, while $0.40 gives 0.80 and doesn't. A missing or
  // zero balance counts as infinite, so it never triggers the warning. Fees below one cent read
  // "<$0.01" rather than a rounded zero.
  const fee = !sponsored && !!feeUsd && (
    <Text style={[styles.note, isDear && S.red]}>
      {fmtT(
        t(
          isDear
            ? '网络费约 {usd},会用掉这笔钱的一大半。余额会一直保留,可以攒多一些再提取。'
            : '网络费约 {usd}',
        ),
        { usd: feeUsd < 0.01 ? '<$0.01' : formatDollars(feeUsd) },
      )}
    </Text>
  )
  // Held in a constant so that its type stays narrowed to a string inside the press handler.
  const page = claim?.explorerTx
  const explorer = !!page && (
    <LinkButton label={t('查看链上交易')} onPress={() => openUrl(page).catch(() => {})} />
  )

  function content() {
    switch (step.at) {
      // Signing can't start until an address without a problem is chosen. The note about the
      // native coin needs a fee of exactly null; an undefined fee shows neither a figure nor the
      // note.
      case 'pick':
        return (
          <>
            <AddressList {...receivers} />
            <View style={styles.fee}>
              {sponsored && note(sponsored)}
              {fee}
              {!sponsored &&
                feeUsd === null &&
                note(
                  '提取需要你的钱包里有少量 {c} 作为网络费,由你自己支付;没有网络费就无法领取。',
                  { c: nativeSymbol },
                )}
            </View>
            {error(step.error)}
            {button(t('签名并领取'), start, {
              disabled: !receivers.chosen || !!receivers.chosen.problem,
              loading: step.isStarting,
            })}
          </>
        )
      // A voucher exists by now, so the receiving address is shown as fixed text rather than as a
      // list to choose from.
      case 'sign':
        return (
          <>
            {text(sponsored || '凭证已生成,30 分钟内有效。点击后由你的钱包签名并支付网络费。')}
            {claim && (
              <Text style={styles.note}>
                {`${t('收款钱包')} · ${wallet ? `${payee.name} · ` : ''}${receiver}`}
              </Text>
            )}
            {fee}
            {error(step.error)}
            {button(t('签名并领取'), sign, { loading: step.isSigning })}
          </>
        )
      // One step with two faces: a spinner while the transaction is being submitted, and after an
      // error a button that submits the report again without a new signature step.
      case 'report':
        return step.error ? (
          <>
            {error(step.error)}
            {button(t('重试提交'), reportAgain)}
          </>
        ) : (
          <>
            {wait('正在提交交易…')}
            {leave()}
          </>
        )
      // The wallet lacks the coin for the fee, so the step offers ways to get it. Retrying depends
      // on how far the user came: with a voucher it goes straight to signing, otherwise it starts
      // the withdrawal again.
      case 'nogas':
        return (
          <>
            {step.fee
              ? text('{c} 不足以支付网络费,大约需要 {a} {c}。请先转入一些 {c} 再提取。', {
                  c: nativeSymbol,
                  a: step.fee,
                })
              : text('{c} 不足以支付网络费。请先转入一些 {c} 再提取。', { c: nativeSymbol })}
            {step.isFreeTomorrow &&
              note('今天的免费代付已用完。明天再来提取就不用付网络费,这笔钱会一直保留。')}
            {claim && note('领取凭证 30 分钟内有效,充值后回到这里继续。')}
            {button(
              fmtT(t('接收 {c}'), { c: nativeSymbol }),
              closeThen(() => navigate('Receive', { chain: balance.chain })),
            )}
            {canTopUp && (
              <LinkButton
                label={t('充值 Gas 费包')}
                onPress={closeThen(() => navigate('GasPack'))}
              />
            )}
            <LinkButton
              label={t('已充值,重试')}
              onPress={() => void (claim?.voucher ? sign() : start())}
            />
          </>
        )
      // The switch button needs a wallet that matches the address. Without one, only the address
      // and the way out are shown.
      case 'wrongWallet':
        return (
          <>
            {text('这笔提取要领到 {a},请先切换到这个地址所在的钱包再继续。', {
              a: wallet ? `${payee.name} (${receiver})` : receiver,
            })}
            {wallet && button(t('切换'), () => void switchTo(wallet.id))}
            {leave()}
          </>
        )
      // Nothing more is asked of the user here, so the sheet may be closed while the confirmation
      // is outstanding.
      case 'chain':
        return (
          <>
            {wait('交易已广播,等待链上确认…')}
            {explorer}
            {note('可以关闭此窗口,确认后会自动到账')}
            {leave()}
          </>
        )
      // Differs from 'chain' by having no spinner: the text sends the user away to look again
      // later.
      case 'pending':
        return (
          <>
            {text('交易还在确认中,请稍后回来查看。确认后会自动到账。')}
            {explorer}
            {leave()}
          </>
        )
      case 'review':
        return (
          <>
            {text('金额较大,需要平台人工审核,通过后会通知你。审核期间金额已锁定。')}
            {leave('完成')}
          </>
        )
      // Closes the sheet before opening the payee's wallet.
      case 'done':
        return (
          <>
            <Text style={styles.done}>{t('红包已到账')}</Text>
            {button(t('查看钱包'), closeThen(payee.open))}
            {explorer}
            {leave('完成')}
          </>
        )
      // The explorer link still appears if the claim already has a transaction, so the user can
      // look up its outcome.
      case 'error':
        return (
          <>
            {error(step.error)}
            {explorer}
            {leave()}
          </>
        )
    }
  }

  // The polite live region lets a screen reader announce a new step without interrupting current
  // speech. The test ID contains the step, as in 'withdrawal-pick'.
  return (
    <View style={{ gap: 10 }} accessibilityLiveRegion="polite" testID={`withdrawal-${step.at}`}>
      {content()}
    </View>
  )
}

const styles = StyleSheet.create({
  text: { fontSize: 15, lineHeight: 22, color: color.text, textAlign: 'center' },
  note: { fontSize: 13, lineHeight: 19, color: color.muted, textAlign: 'center' },
  // Reserves the height of most messages, so that the addresses below don't move.
  fee: { minHeight: 38, justifyContent: 'center' },
  done: { fontFamily: ff.bold, fontSize: 22, color: color.greenInk, textAlign: 'center' },
  button: { marginTop: 8 },
})
