import { StyleSheet, View } from 'react-native'
import { Hongbao, type HongbaoCampaign } from '../../api/account'
import { useT } from '../../i18n/i18n'
import { shareText } from '../../platform/links'
import { webHost } from '../../platform/settings'
import { humanError } from '../../ui/humanError'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'
import { useBusy } from '../../ui/useBusy'
import { GradientButton } from '../../ui/walletKit'
import { copyLink, LinkBox } from './LinkBox'

type Props = {
  campaign: HongbaoCampaign
  justCreated: boolean
  /** A payment that the service did not confirm at once. */
  pendingFundTx?: string
  onError: (text: string) => void
  reload: () => Promise<void>
}

/** What the creator needs: the link and, if it hangs, the payment. */
export function CreatorCard({ campaign, justCreated, pendingFundTx, onError, reload }: Props) {
  const t = useT()
  const { busy, run } = useBusy()
  const link = `${webHost}/hongbao/?code=${campaign.code}`
  const isUnpaid = campaign.status === 'draft' || campaign.status === 'funding'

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
      <Text style={S.label}>{t('分享链接')}</Text>
      <LinkBox url={link} testID="campaign-link" />
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 10 }}>
        <View style={styles.half}>
          <GradientButton tone="quiet" label={t('复制链接')} onPress={() => void copyLink(link)} />
        </View>
        <View style={styles.half}>
          {/* Without a share sheet the link can be copied. */}
          <GradientButton
            tone="quiet"
            label={t('分享红包')}
            onPress={() => void shareText(link).catch(() => {})}
          />
        </View>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  /** On most phones the names of both buttons need a line of their own. */
  half: { flexGrow: 1, flexBasis: 160 },
  note: { fontSize: 13, lineHeight: 20, color: theme.color.muted },
})
