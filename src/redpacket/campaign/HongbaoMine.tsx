import { useFocusEffect, useNavigation } from '@react-navigation/native'
import { useCallback } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { Hongbao } from '../../api/account'
import { dollars } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { HeaderAction, WalletHeader } from '../../ui/headers'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'
import { useRp } from '../packets/useRp'
import { RewardList } from '../rewards/RewardList'
import { CampaignRow } from './CampaignRow'

/** The campaigns that the user has created. */
export function HongbaoMine() {
  const t = useT()
  const { goBack, navigate } = useNavigation()
  return (
    <View style={S.screen}>
      <WalletHeader
        title={t('我的红包', '首页领取记录')}
        onBack={goBack}
        right={<HeaderAction label={t('发红包')} onPress={() => navigate('CreateHongbao')} />}
      />
      <RewardList
        name="links"
        load={Hongbao.mine}
        emptyIcon="packet"
        emptyText="还没有发过红包"
        top={<PacketBalance />}
      >
        {(campaigns) =>
          campaigns.map((campaign) => <CampaignRow key={campaign.code} campaign={campaign} />)
        }
      </RewardList>
    </View>
  )
}

/** What chats, posts and live rooms brought lies in a place of its own. */
function PacketBalance() {
  const t = useT()
  const { navigate } = useNavigation()
  const { balances, balanceUsd, lockedUsd, balanceUnknown, loadBalances } = useRp()
  useFocusEffect(useCallback(() => void loadBalances(), [loadBalances]))
  return (
    <Pressable
      role="button"
      style={[S.card, styles.row]}
      onPress={() => navigate('MyRedpackets')}
      testID="packet-balance"
    >
      <View style={{ flex: 1, gap: 4 }}>
        <Text style={styles.total}>{t('收到的红包')}</Text>
        <Text style={{ fontSize: 13, color: theme.color.muted }}>
          {t('在聊天、动态和直播中抢到的,可提取到钱包')}
        </Text>
      </View>
      {balances.length > 0 && (
        <Text
          style={styles.total}
        >{`${dollars(balanceUsd + lockedUsd)}${balanceUnknown ? '+' : ''}`}</Text>
      )}
      <Icon name="chevron-right" size={18} color={theme.color.muted} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  total: { fontFamily: theme.ff.bodySemi, fontSize: 15, color: theme.color.text },
})
