/*
 * Renders the margin account as a sheet: figures and money buttons once the user is logged in, a
 * login prompt before that. The account, the login state and refresh come in through the state
 * prop, while deposits, withdrawals and the login are left to the parent's callbacks. The one
 * request started here is the bonus claim, which goes through useExchangeAction and refreshes the
 * account afterwards. A second, independent component asks for confirmation before a login.
 */
import { StyleSheet, View } from 'react-native'
import { formatDollars, formatNumber, formatPercent } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { tc } from '../../ui/tradePalette'
import { GradientButton } from '../../ui/walletKit'
import { osdexClaimBonus } from '../exchange/promotions'
import { numOr0 } from '../exchange/records'
import { KV, Stat } from './cells'
import type { Account } from './useAccount'
import { useExchangeAction } from './useExchangeAction'

/**
 * Keyed by the reason code in the answer to a bonus claim. The texts are keys for t(), and a code
 * without an entry gets the general text in claim.
 */
const REFUSALS: Record<string, string> = {
  already_granted: '你已领取过该体验金',
  not_new_user: '该体验金仅限新用户',
  withdrawn: '账户已提现,无法领取体验金',
}

type Props = {
  visible: boolean
  state: Account
  onClose: () => void
  /**
   * Offered only while logged out; the two callbacks below only while logged in.
   */
  onLogin: () => void
  onDeposit: () => void
  onWithdraw: () => void
}

/** Shows the margin account, with buttons to deposit and withdraw. */
export function AccountSheet({ visible, state, onClose, onLogin, onDeposit, onWithdraw }: Props) {
  const t = useT()
  const { account, claimable, isLoggedIn, isLoggingIn, refresh } = state
  const { write, running } = useExchangeAction(refresh)
  // The account can be missing even here, hence the optional access. The bonus row appears only
  // for a balance above zero.
  const bonus = numOr0(account?.bonusBalance)

  // A refusal arrives as a normal answer without granted, not as an exception, so the action
  // itself tells the user the reason.
  const claim = (campaign: string) =>
    write('claim', '体验金领取失败', async () => {
      const { granted, amount, reason = '' } = await osdexClaimBonus(campaign)
      // Neither message is awaited, so the refresh below doesn't wait for the user. A missing or
      // zero amount leaves the success message without a figure.
      if (granted)
        void showMessage(t('体验金已到账'), amount ? `+${formatNumber(amount, 2)} USDC` : '')
      else void showMessage(t('暂时无法领取'), t(REFUSALS[reason] ?? '体验金领取失败,请稍后再试'))
      // Runs after a grant and after a refusal. Because it is awaited, the action ends only when
      // the refresh has ended too.
      await refresh()
    })

  // A claimable bonus changes two things: its button appears, and the deposit button turns from
  // blue to quiet so that the claim stands out.
  return (
    <Sheet visible={visible} onClose={onClose} title={t('合约账户')}>
      {isLoggedIn ? (
        <View style={styles.body}>
          <View style={styles.row}>
            <Stat big label={t('账户权益')} value={formatDollars(account?.equity)} />
            <Stat big label={t('可用保证金')} value={formatDollars(account?.available)} />
            <Stat big label={t('保证金率')} value={formatPercent(account?.marginRatio, 1)} />
          </View>
          {bonus > 0 && (
            <View>
              <KV label={t('含体验金')} value={formatDollars(bonus)} />
              <Text style={styles.note}>{t('体验金可作保证金交易,但不可直接提现。')}</Text>
            </View>
          )}
          {claimable && (
            <GradientButton
              label={t('领取体验金')}
              loading={!!running}
              onPress={() => claim(claimable.key)}
            />
          )}
          <View style={styles.row}>
            <GradientButton
              tone={claimable ? 'quiet' : 'blue'}
              label={t('充值')}
              onPress={onDeposit}
              style={{ flex: 1 }}
            />
            <GradientButton
              tone="quiet"
              label={t('提现')}
              onPress={onWithdraw}
              style={{ flex: 1 }}
            />
          </View>
        </View>
      ) : (
        <View style={styles.body}>
          <Text style={{ color: tc.sub, lineHeight: 20 }}>
            {t('首次使用需签名登录(Face ID),自动创建合约账户。')}
          </Text>
          <GradientButton label={t('登录合约账户')} loading={isLoggingIn} onPress={onLogin} />
        </View>
      )}
    </Sheet>
  )
}

type ConfirmLoginSheetProps = {
  visible: boolean
  /**
   * Blocks closing and cancelling while the login runs, and shows the confirm button as loading.
   */
  isLoggingIn: boolean
  onCancel: () => void
  onConfirm: () => void
}

/** Asks before the wallet signs the exchange's login message. */
export function ConfirmLoginSheet({
  visible,
  isLoggingIn,
  onCancel,
  onConfirm,
}: ConfirmLoginSheetProps) {
  const t = useT()
  return (
    <Sheet visible={visible} onClose={isLoggingIn ? () => {} : onCancel} title={t('确认登录合约')}>
      <Text style={{ color: tc.sub, lineHeight: 20 }}>
        {t('首次使用需签名登录(Face ID),自动创建合约账户。')}
      </Text>
      <View style={{ flexDirection: 'row', gap: 10, marginTop: 20 }}>
        <GradientButton
          tone="quiet"
          label={t('取消')}
          disabled={isLoggingIn}
          onPress={onCancel}
          style={{ flex: 1 }}
        />
        <GradientButton
          label={t('确认')}
          loading={isLoggingIn}
          onPress={onConfirm}
          style={{ flex: 1 }}
        />
      </View>
    </Sheet>
  )
}

const styles = StyleSheet.create({
  body: { gap: 16 },
  row: { flexDirection: 'row', gap: 10 },
  note: { fontSize: 12, lineHeight: 17, color: tc.sub },
})
