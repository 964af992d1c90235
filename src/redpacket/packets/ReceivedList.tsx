/*
 * Feeds the user's received shares into a RewardList, which runs the loader and hands the shares
 * back to be drawn as rows. A row leads to the detail screen of its packet, and the link on top
 * leads to the wallet history.
 */
import { useNavigation } from '@react-navigation/native'
import { type ReceivedShare, Rp } from '../../api/redpacket'
import { useT } from '../../i18n/i18n'
import { LinkButton } from '../../ui/LinkButton'
import { RewardList } from '../rewards/RewardList'
import { fmtRpHuman } from './amounts'
import { clockTime } from './clockTime'
import { sceneText } from './looks'
import { PacketRow } from './PacketRow'

/**
 * Wraps the items as `list`, the shape that SentList's loader also gives to RewardList. At module
 * level the function keeps one identity across renders.
 */
const load = async () => ({ list: (await Rp.received()).items })

/** Lists the shares that the user has claimed. */
export function ReceivedList() {
  const t = useT()
  const { navigate } = useNavigation()
  const row = (share: ReceivedShare) => (
    <PacketRow
      key={share.shareId}
      title={share.sender?.name || t('红包')}
      hint={t(sceneText(share.scene))}
      lines={[share.blessing, clockTime(share.at)]}
      amount={`+${fmtRpHuman(share.display, share.symbol)} ${share.symbol}`}
      badge={share.best ? t('手气最佳') : undefined}
      onPress={() => navigate('RedpacketDetail', { packetId: share.packetId })}
    />
  )
  return (
    <RewardList
      name="received"
      load={load}
      emptyIcon="packet"
      emptyText="还没有收到过红包"
      top={
        <LinkButton label={t('通过链接抢到的红包直接进钱包')} onPress={() => navigate('History')} />
      }
    >
      {(shares) => shares.map(row)}
    </RewardList>
  )
}
