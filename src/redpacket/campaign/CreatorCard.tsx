/*
 * Gives the creator the link to share or, once the campaign has ended, tells what happens to the
 * unclaimed money. While the campaign is unpaid and the hash of a payment is known, it also offers
 * to report that payment again. A successful report reloads the campaign in the parent, and the
 * new status then decides whether the retry button stays. Problems go to the parent through
 * onError.
 */
import { StyleSheet, View } from 'react-native'
import { Hongbao, type HongbaoCampaign } from '../../api/account'
import { fmtT, useT } from '../../i18n/i18n'
import { shareText } from '../../platform/links'
import { webHost } from '../../platform/settings'
import { copyText } from '../../ui/copyText'
import { humanError } from '../../ui/humanError'
import { Text } from '../../ui/Text'
import { color, S } from '../../ui/theme'
import { useBusy } from '../../ui/useBusy'
import { GradientButton } from '../../ui/walletKit'
import { usePayee } from '../usePayee'
import { LinkBox } from './LinkBox'
import { hasEnded } from './state'

type Props = {
  campaign: HongbaoCampaign
  justCreated: boolean
  /** A payment that the service hasn't confirmed yet. */
  pendingFundTx?: string
  onError: (text: string) => void
  reload: () => Promise<void>
}

/** Shows the link to the creator, and a retry button if the payment isn't confirmed. */
export function CreatorCard({ campaign, justCreated, pendingFundTx, onError, reload }: Props) {
  const t = useT()
  const { busy, run } = useBusy()
  const link = `${webHost}/hongbao/?code=${campaign.code}`
  // The retry button needs pendingFundTx as well, since without a hash there is nothing to report.
  const isUnpaid = campaign.status === 'draft' || campaign.status === 'funding'

  // Passes on the hash of a payment that was already sent and starts no transfer itself. A refusal
  // arrives as a response without ok, and 'no_matching_transfer' gets its own text that asks for
  // patience. Exceptions, also those of reload, end up in the catch.
  async function report(txHash: string) {
    onError('')
    try {
      const { ok, reason } = await Hongbao.fund(campaign.code, txHash)
      if (ok) await reload()
      else if (reason === 'no_matching_transfer') onError(t('到账还在确认,请稍后再试'))
      else onError(t('上报失败,请稍后再试'))
    } catch (error) {
      onError(humanError(error))
    }
  }

  // This return has to stay below the hooks, because React needs them in the same order on each
  // render.
  if (hasEnded(campaign)) return <Leftover campaign={campaign} />
  return (
    <View style={[S.card, { gap: 10 }]}>
      {justCreated && <Text style={S.heading}>{t('红包已创建')}</Text>}
      {isUnpaid && !!pendingFundTx && (
        <>
          <Text style={styles.note}>{t('入池交易确认中,若长时间未激活可重试上报')}</Text>
          <GradientButton
            tone="quiet"
            label={t('重试上报入池')}
            loading={busy}
            onPress={() => void run(() => report(pendingFundTx))}
          />
        </>
      )}
      {/* Without a share sheet, the user can copy the link. */}
      <GradientButton label={t('分享红包')} onPress={() => void shareText(link).catch(() => {})} />
      <GradientButton tone="quiet" label={t('复制链接')} onPress={() => void copyText(link)} />
      <Text style={S.label}>{t('分享链接')}</Text>
      <LinkBox url={link} testID="campaign-link" />
    </View>
  )
}

/** Shows the refund of unclaimed shares. */
function Leftover({ campaign }: { campaign: HongbaoCampaign }) {
  const t = useT()
  const { refund, status, token = '' } = campaign
  // The hook can't be skipped, so it gets null while there is no refund.
  const { name } = usePayee(refund ? refund.address : null)
  // A finished campaign without a refund shows nothing. For other ended campaigns without one, the
  // text announces the automatic return.
  if (!refund && status === 'finished') return null
  return (
    <View style={S.card}>
      <Text style={styles.note} testID="campaign-refund">
        {refund
          ? fmtT(t('剩下的 {amount} 已退回钱包:{name}'), {
              amount: `${refund.amount} ${token}`,
              name,
            })
          : t('没有人领取的部分会自动退回付款的钱包')}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  note: { fontSize: 13, lineHeight: 20, color: color.muted },
})
