/*
 * Moves USDC into or out of the margin account through one sheet with two modes. The typed text
 * becomes a decimal string, which is compared with the available amount to decide the warning, the
 * limits and what the main button does. For a deposit the wallet cannot cover, that button leads
 * to the swap; otherwise it runs submit under the busy flag. Amounts stay strings and go through
 * the amount helpers, so no floating-point rounding enters the comparisons here.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import {
  amountChars,
  amountLess,
  compareAmounts,
  formatBalance,
  fromBaseUnits,
  parseAmount,
  toBaseUnits,
} from '../../format/amounts'
import { fmtT, useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'
import { LinkButton } from '../../ui/LinkButton'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { tc } from '../../ui/tradePalette'
import { useBusy } from '../../ui/useBusy'
import { answerOf, useFreshLoad } from '../../ui/useLoad'
import { usePoll } from '../../ui/usePoll'
import { NOT_LOADED } from '../../wallet/balances/fetchBalances'
import { holdingOf } from '../../wallet/balances/holdingOf'
import { FeeHelpNote } from '../../wallet/fees/FeeHelpNote'
import { depositFeeHelp, osdexDeposit, osdexWithdraw } from '../exchange/funding'
import { osdexConfig } from '../exchange/markets'
import type { OsdexConfig, PerpAccount } from '../exchange/records'
import { isResponseLost, OSDEX_CHAIN } from '../exchange/request'
import { NumberField } from './NumberField'
import { ctxOrNull } from './signer'
import { usdcText, withdrawableAfter } from './withdrawal'

/**
 * The account is reloaded once, this long after a transfer was handed over, because the exchange
 * needs time to book it.
 */
const RELOAD_AFTER_MS = 2000

/** Rounds an amount down to cents, unless it is less than a cent. */
function toCents(amount: string): string {
  // "12.349" becomes 1234 cents and then "12.34". "0.004" would become "0", so it is returned
  // unchanged and a tiny balance can still be filled in.
  const cents = fromBaseUnits(toBaseUnits(amount, 2), 2)
  return cents === '0' ? amount : cents
}

type Props = {
  visible: boolean
  mode: 'deposit' | 'withdraw'
  /**
   * Missing until it has loaded. A withdrawal stays disabled until then.
   */
  account?: PerpAccount
  onClose: () => void
  reload: () => void
  onGoSwap: () => void
}

/** Moves USDC between the wallet and the margin account. */
export function FundingSheet({ visible, mode, account, onClose, reload, onGoSwap }: Props) {
  const t = useT()
  const balances = useSession((session) => session.balances)
  const [typed, setTyped] = useState('')
  const { busy: isBusy, run } = useBusy()
  const [progress, setProgress] = useState('')
  const [config, setConfig] = useState<OsdexConfig | null>(null)
  // Asks every three seconds while the sheet is open. The first config that arrives turns the key
  // to null, which ends the polling.
  usePoll(visible && !config ? 'config' : null, 3000, osdexConfig, setConfig)

  const deposits = mode === 'deposit'
  // The fee question is asked for a visible deposit only. A withdrawal passes a null key.
  const { load: asked } = useFreshLoad(visible && deposits ? 'fee' : null, depositFeeHelp)
  const help = answerOf(asked)
  const fee = usdcText(config?.withdrawFee ?? 0)
  const usdc = { address: config?.usdc ?? '', isNative: false }
  // Without a USDC address there is nothing to look up, so the wallet amount counts as '0' until
  // the config arrives. isKnown keeps that placeholder from being shown as a real balance.
  const inWallet = config?.usdc ? holdingOf(usdc, OSDEX_CHAIN, balances) : '0'
  const available = deposits ? inWallet : withdrawableAfter(account?.withdrawable ?? 0, fee)
  // Tells a true zero from a figure that has not loaded. While it is false, the balance reads "--"
  // and the main button is disabled.
  const isKnown = !!config && (deposits ? balances !== NOT_LOADED : !!account)
  // Text that cannot be parsed counts as '0', which submit turns down with a message.
  const amount = parseAmount(typed) ?? '0'
  const isAboveBalance = compareAmounts(amount, available) > 0
  // Needs isKnown, or the sheet would offer a swap while balances are still loading. With 5 USDC
  // in the wallet, typing 8 switches the button to the swap, and so does an empty wallet with
  // nothing typed.
  const lacksUsdc = deposits && isKnown && (available === '0' || isAboveBalance)
  const rest = amountLess(available, amount)
  // Warns when the remainder could not pay for another withdrawal. With a fee of 1 and 10
  // available, 9.5 leaves 0.5 and warns, 9 leaves exactly 1 and also warns, and 10 leaves nothing
  // and does not. It is advice and does not block the button.
  const strandsRest =
    !deposits && amount !== '0' && !isAboveBalance && rest !== '0' && compareAmounts(rest, fee) <= 0

  async function submit() {
    // Without a signing context nothing can be sent, so the sheet closes before any status is
    // shown.
    const ctx = ctxOrNull()
    if (!ctx) return onClose()
    if (amount === '0') return void showMessage(t('请输入有效金额'))
    // Mostly reached by withdrawals, since a known deposit above the balance has already turned
    // the button into the swap.
    if (isAboveBalance) return void showMessage(t('超出可提现余额'))
    // Set by the callback of osdexWithdraw. The catch block needs it to tell a request that failed
    // before submission from one whose outcome is unknown.
    let isSubmitted = false
    function finish(title: string, ...message: string[]) {
      void showMessage(t(title), message.map((sentence) => t(sentence)).join('\n'))
      onClose()
      setTimeout(reload, RELOAD_AFTER_MS)
    }
    try {
      if (deposits) {
        await osdexDeposit(ctx, amount, { t, onStatus: setProgress, help })
        finish(
          '充值已提交',
          '到账约需 30 秒,由结算服务自动入账。',
          '这笔钱仍是你的,可在合约账户中查看,随时提回钱包。',
        )
      } else {
        setProgress(t('请确认提现(Face ID)…'))
        await osdexWithdraw(ctx, amount, () => {
          isSubmitted = true
        })
        finish('提现已提交', '免 gas 由中继代发,稍后到账。')
      }
    } catch (error) {
      // A lost answer after submission may hide a withdrawal that went through. It therefore ends
      // like a success, with closing and reloading, and asks the user to check the balance,
      // because a blind retry could withdraw twice. Other errors leave the sheet open with the
      // typed amount.
      if (isSubmitted && isResponseLost(error)) {
        finish('交易所没有答复', '提现可能已经提交。重试之前,请先查看账户余额。')
      } else void showMessage(t(deposits ? '充值失败' : '提现失败'), humanError(error))
    } finally {
      // Runs after success and failure alike, so no old status line stays under the field.
      setProgress('')
    }
  }

  // While a transfer runs, onClose does nothing, so the sheet cannot be dismissed midway. A
  // deposit with nobody to pay its network fee is blocked, but the way to the swap stays open. The
  // fill-in button rounds a deposit down to cents, while a withdrawal takes the exact amount so
  // that no remainder is stranded.
  return (
    <Sheet
      visible={visible}
      onClose={isBusy ? () => {} : onClose}
      title={`${t(deposits ? '充值' : '提现')} · USDC`}
      cta={t(lacksUsdc ? '去兑换 USDC' : deposits ? '确认充值' : '确认提现')}
      ctaDisabled={!isKnown || (!lacksUsdc && help?.payer === 'nobody')}
      ctaLoading={isBusy}
      onCta={lacksUsdc ? onGoSwap : () => run(submit)}
    >
      <NumberField
        name={t('金额')}
        placeholder="0.0"
        unit="USDC"
        value={typed}
        onChange={(text) => setTyped(amountChars(text))}
        editable={!isBusy}
        testID="funding-amount"
      />
      <View style={styles.row}>
        <Text style={{ flexShrink: 1, color: tc.sub }}>
          {`${t(deposits ? '钱包余额' : '可提现')}: ${isKnown ? formatBalance(available) : '--'} USDC`}
        </Text>
        <LinkButton
          small
          label={t(deposits ? '最大' : '全部')}
          disabled={isBusy || available === '0'}
          onPress={() => setTyped(deposits ? toCents(available) : available)}
        />
      </View>
      {strandsRest && (
        <Text style={[styles.note, { color: tc.warnText }]}>
          {t('提现后剩余金额不足以再次提现(低于手续费),建议一次提完')}
        </Text>
      )}
      <FeeHelpNote
        chain={OSDEX_CHAIN}
        help={deposits ? help : undefined}
        style={[styles.note, { color: tc.sub }]}
        onLeave={onClose}
      >
        {deposits
          ? t(
              '从当前钱包(Arbitrum)转入 USDC 作为保证金,需少量 ETH 支付两笔链上手续费(授权 + 充值)。',
            )
          : fee === '0'
            ? t('提现免 gas,由中继代发到当前钱包。')
            : fmtT(t('提现免 gas,由中继代发到当前钱包。每笔另收提现费 {fee} USDC。'), { fee })}
      </FeeHelpNote>
      {!!progress && (
        <Text aria-live="polite" style={[styles.note, { color: tc.text }]}>
          {progress}
        </Text>
      )}
    </Sheet>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'space-between', gap: 12, marginTop: 12 },
  note: { fontSize: 12, lineHeight: 18, marginTop: 10 },
})
