/*
 * Lists the campaigns that the user created, below a row with the balance of received packets.
 * RewardList gets Hongbao.mine as its loader and hands the result to row, and a tap opens
 * ClaimHongbao with the campaign's code. The balance row loads separately through useRp and leads
 * to MyRedpackets.
 */
import { useFocusEffect, useNavigation } from '@react-navigation/native'
import { useCallback } from 'react'
import { Hongbao, type HongbaoCampaign } from '../../api/account'
import { formatDollars } from '../../format/figures'
import { fmtT, useT } from '../../i18n/i18n'
import { HeaderAction, Screen } from '../../ui/headers'
import { Icon } from '../../ui/Icon'
import { ItemRow } from '../../ui/ItemRow'
import { Text } from '../../ui/Text'
import { color, S } from '../../ui/theme'
import { useRp } from '../packets/useRp'
import { RewardList } from '../rewards/RewardList'
import { campaignLabel, modeLabel } from './state'

const chevron = <Icon name="chevron-right" size={18} color={color.muted} />

/** Lists the user's own campaigns. */
export function HongbaoMine() {
  const t = useT()
  const { navigate } = useNavigation()
  // Missing counts become 0. A campaign with 3 of 10 shares taken reads 3/10, followed by its
  // status.
  const row = (campaign: HongbaoCampaign) => (
    <ItemRow
      key={campaign.code}
      role="button"
      title={`${campaign.totalAmount ?? ''} USDT · ${t(modeLabel(campaign.mode))}`}
      about={fmtT(t('已领 {n}/{total} · {status}'), {
        n: campaign.claimedSlots ?? 0,
        total: campaign.slots ?? 0,
        status: t(campaignLabel(campaign)),
      })}
      lines={2}
      onPress={() => navigate('ClaimHongbao', { code: campaign.code })}
      style={S.card}
    >
      {chevron}
    </ItemRow>
  )
  return (
    <Screen
      title={t('我的红包', '首页领取记录')}
      right={<HeaderAction label={t('发红包')} onPress={() => navigate('CreateHongbao')} />}
    >
      <RewardList
        name="links"
        load={Hongbao.mine}
        emptyIcon="packet"
        emptyText="还没有发过红包"
        top={<PacketBalance />}
      >
        {(campaigns) => campaigns.map(row)}
      </RewardList>
    </Screen>
  )
}

/** Links to the balance of red packets from chats, posts and live rooms. */
function PacketBalance() {
  const t = useT()
  const { navigate } = useNavigation()
  const { balances, balanceUsd, lockedUsd, balanceUnknown, loadBalances } = useRp()
  // Loads at each focus, so the sum is current when the user returns from another screen. Without
  // useCallback the effect would be new on each render and run again each time. void drops the
  // promise, because an effect may return nothing but a cleanup function.
  useFocusEffect(useCallback(() => void loadBalances(), [loadBalances]))
  // Locked money is part of the sum: 4 free and 1 locked make 5 dollars. The plus sign marks a sum
  // that is incomplete because balanceUnknown is set.
  const total = `${formatDollars(balanceUsd + lockedUsd)}${balanceUnknown ? '+' : ''}`
  return (
    <ItemRow
      role="button"
      title={t('收到的红包')}
      about={t('在聊天、动态和直播中抢到的,可提取到钱包')}
      lines={3}
      onPress={() => navigate('MyRedpackets')}
      testID="packet-balance"
      style={S.card}
    >
      {balances.length > 0 && <Text style={{ fontSize: 15, fontWeight: '700' }}>{total}</Text>}
      {chevron}
    </ItemRow>
  )
}
