/*
 * Turns the state of one wallet into small labels: active, held by private key, limited in signing
 * or not backed up. Most conditions are independent, so several badges can show at once. A badge
 * becomes a button just by receiving `onPress`, and the presses lead to the actions that the
 * parent passes in.
 */
import { ActivityIndicator, StyleSheet } from 'react-native'
import type { useWalletActions } from '../../account/notices/useWalletActions'
import type { WalletRecord } from '../../account/session'
import { useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, theme } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { walletSignState } from '../signable'

type Props = {
  wallet: WalletRecord
  isActive: boolean
  actions: ReturnType<typeof useWalletActions>
}

/** Badges with facts about a wallet. Those with something to do are buttons. */
export function WalletBadges({ wallet, isActive, actions }: Props) {
  const t = useT()
  const { backup, saveSeed, enableHere, busy } = actions
  const { id, hasLocalShare, backedUp, seedBackupPending } = wallet
  const isPrivateKey = wallet.scheme === 'privatekey'
  // Other schemes get `unknown`, which matches neither signing badge below.
  const signing = isPrivateKey ? walletSignState(wallet) : 'unknown'
  // Compared with `false` on purpose: while the value is undefined, the wallet doesn't count as
  // view-only.
  const viewOnly = hasLocalShare === false
  const warning = { backgroundColor: tc.warnBg, color: tc.warnText }

  const startBackup = () => {
    // A view-only wallet has no key here to back up, so the press explains where to do it instead.
    if (!viewOnly) return void backup()
    void showMessage(
      t('请在另一台手机上备份'),
      t('这个钱包的密钥不在这台手机上。请在能用它转账的那台手机上打开 App,点「去备份」。'),
    )
  }

  // The read-only badge yields to the view-only one, so a wallet doesn't carry both. During a
  // backup, the backup badge of a view-only wallet is disabled like the others but shows no
  // spinner, as its press only opens a message.
  return (
    <>
      {isActive && (
        <Badge label="当前" colors={{ backgroundColor: color.primaryTint, color: color.blueInk }} />
      )}
      {isPrivateKey && (
        <Badge
          label="私钥"
          colors={{ backgroundColor: 'rgba(139,92,246,0.14)', color: '#7443E0' }}
        />
      )}
      {signing === 'partial' && <Badge label="部分可签" colors={warning} />}
      {signing === 'readonly' && !viewOnly && (
        <Badge label="只读" colors={{ backgroundColor: color.surface2, color: color.muted }} />
      )}
      {viewOnly && <Badge label="仅查看" colors={warning} onPress={() => enableHere(id)} />}
      {backedUp === false && (
        <Badge
          label="恢复码未备份"
          colors={warning}
          onPress={startBackup}
          disabled={busy === 'backup'}
          loading={busy === 'backup' && !viewOnly}
        />
      )}
      {isPrivateKey && seedBackupPending && (
        <Badge label="助记词未抄写" colors={warning} onPress={() => saveSeed(id)} />
      )}
    </>
  )
}

type BadgeProps = {
  /**
   * The Chinese source text. `Badge` translates it, so callers pass it untranslated.
   */
  label: string
  colors: { backgroundColor: string; color: string }
  onPress?: () => void
  disabled?: boolean
  loading?: boolean
}

function Badge({ label, colors, onPress, disabled, loading }: BadgeProps) {
  const t = useT()
  // This `color` is the badge's text colour and hides the imported palette of the same name.
  const { color, backgroundColor } = colors
  if (!onPress) return <Text style={[styles.badge, colors]}>{t(label)}</Text>
  return (
    <Touch
      onPress={onPress}
      disabled={disabled}
      hitSlop={8}
      aria-label={t(label)}
      style={({ pressed }) => [styles.badge, { backgroundColor }, pressed && { opacity: 0.7 }]}
    >
      {loading ? (
        <ActivityIndicator size={14} color={color} />
      ) : (
        <Text style={{ fontSize: 11, fontWeight: '600', color }}>{t(label)}</Text>
      )}
    </Touch>
  )
}

const styles = StyleSheet.create({
  badge: {
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: theme.radius.sm,
    overflow: 'hidden',
    fontSize: 11,
    fontWeight: '600',
  },
})
