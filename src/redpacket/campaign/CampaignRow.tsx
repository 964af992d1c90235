/*
 * Draws one campaign as a card with its total, mode, progress and status. The whole card is a
 * button that opens the `ClaimHongbao` screen with the campaign's code. The row keeps no state: it
 * derives its texts from the campaign and the current time.
 */
import { useNavigation } from '@react-navigation/native'
import { Pressable, StyleSheet, View } from 'react-native'
import type { HongbaoCampaign } from '../../api/account'
import { fmtT, useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'
import { useNow } from '../../ui/useNow'
import { campaignLabel, modeLabel } from './state'

/** A campaign among those that the user has created. */
export function CampaignRow({ campaign }: { campaign: HongbaoCampaign }) {
  const t = useT()
  // The status label depends on the time as well as on the campaign, so it can change without new
  // data.
  const now = useNow()
  const { navigate } = useNavigation()
  // With 3 of 10 slots claimed, the second line reads "已领 3/10 · " and the status. Missing counts
  // are shown as 0, and a missing total as an empty text. The label functions return texts that
  // still have to go through `t`.
  return (
    <Pressable
      role="button"
      style={[S.card, styles.row]}
      onPress={() => navigate('ClaimHongbao', { code: campaign.code })}
    >
      <View style={{ flex: 1, gap: 4 }}>
        <Text style={styles.total}>
          {`${campaign.totalAmount ?? ''} USDT · ${t(modeLabel(campaign.mode))}`}
        </Text>
        <Text style={{ fontSize: 13, color: theme.color.muted }}>
          {fmtT(t('已领 {n}/{total} · {status}'), {
            n: campaign.claimedSlots ?? 0,
            total: campaign.slots ?? 0,
            status: t(campaignLabel(campaign, now)),
          })}
        </Text>
      </View>
      <Icon name="chevron-right" size={18} color={theme.color.muted} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  total: { fontFamily: theme.ff.bodySemi, fontSize: 15, color: theme.color.text },
})
