/*
 * Merges packets sent in the app and link campaigns into one list of rows. The loader returns a
 * mixed array that can start with the marker 'incomplete', and the render function tells the three
 * kinds of entry apart. Ending a packet doesn't reload the list: the updated packet is kept in
 * local state and drawn in place of the loaded one.
 */
import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { Hongbao, type HongbaoCampaign } from '../../api/account'
import { type Redpacket, Rp } from '../../api/redpacket'
import { readTime } from '../../format/times'
import { fmtT, useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { campaignLabel, POT } from '../campaign/state'
import { RewardList } from '../rewards/RewardList'
import { baseUnits, fmtRpUnits } from './amounts'
import { clockTime } from './clockTime'
import { endPacket } from './endPacket'
import { modeText, sceneText } from './looks'
import { PacketRow } from './PacketRow'

/** Loads the user's packets and campaigns, newest first. They come from two services, and one may fail. */
async function load(): Promise<{ list: (Redpacket | HongbaoCampaign | 'incomplete')[] }> {
  // Each request catches its own failure and becomes null, so one rejected service doesn't discard
  // the other's answer.
  const [packets, campaigns] = await Promise.all([
    Rp.sent().catch(() => null),
    Hongbao.mine().catch(() => null),
  ])
  // An error is thrown only if both failed. Two successful but empty answers are objects, so they
  // pass and give an empty list.
  if (!packets && !campaigns) throw new Error('Could not load any red packets')
  // A missing or unreadable date counts as 0, which sorts the entry to the end and keeps NaN out
  // of the comparison.
  const time = ({ createdAt }: { createdAt?: string }) => readTime(createdAt) || 0
  const list = [...(packets?.items ?? []), ...(campaigns?.list ?? [])].sort(
    (a, b) => time(b) - time(a),
  )
  // If the campaigns fail and two packets arrive, the result has three entries: the marker first,
  // then the packets.
  return { list: packets && campaigns ? list : ['incomplete', ...list] }
}

const STATUS = new Map([
  ['funding', '待到账'],
  ['active', '进行中'],
  ['finished', '已领完'],
  ['expired', '已过期'],
  ['ended', '已结束'],
  ['failed', '未生效'],
])

/** Lists the packets that the user has sent. Open ones can be ended. */
export function SentList() {
  const t = useT()
  const { navigate } = useNavigation()
  // Packets ended here, by ID. An entry takes precedence over the loaded packet for as long as
  // this component stays mounted.
  const [endedById, setEndedById] = useState<Readonly<Record<number, Redpacket>>>({})

  // Without a packet in the answer the row stays as it was. The functional update keeps the other
  // entries when two packets are ended at nearly the same time.
  async function end(id: number) {
    const packet = await endPacket(id)
    if (packet) setEndedById((last) => ({ ...last, [id]: packet }))
  }

  // The end action is offered only while the status is 'active', so it disappears once the ended
  // packet replaces the old one. A status without a text is shown as it is.
  function row(packet: Redpacket) {
    const { id, token, mode, status, refundedAmount } = packet
    const symbol = token?.symbol ?? ''
    const amount = (units: string) => fmtRpUnits(units, token?.decimals, symbol)
    const refund = `${amount(refundedAmount ?? '')} ${symbol}`
    return (
      <PacketRow
        key={id}
        title={symbol}
        hint={[t(sceneText(packet.scene)), t(modeText(mode))].filter(Boolean).join(' · ')}
        lines={[
          [
            amount(packet.totalAmount),
            `${packet.grabbedCount}/${packet.shareCount}`,
            t(STATUS.get(status) ?? status),
          ].join(' · '),
          clockTime(packet.createdAt),
          baseUnits(refundedAmount) > 0n && fmtT(t('已退回 {a},可在「余额」中提取'), { a: refund }),
        ]}
        action={
          status === 'active' ? { label: t('提前结束'), onPress: () => void end(id) } : undefined
        }
        onPress={() => navigate('RedpacketDetail', { packetId: id })}
      />
    )
  }

  // Unlike a packet's base units, a campaign's total is shown as delivered, without decimals.
  // Missing slot counts read "0/0".
  const linkRow = (campaign: HongbaoCampaign) => (
    <PacketRow
      key={campaign.code}
      title={POT.token}
      hint={[t('链接'), t(modeText(campaign.mode ?? ''))].join(' · ')}
      lines={[
        [
          campaign.totalAmount,
          `${campaign.claimedSlots ?? 0}/${campaign.slots ?? 0}`,
          t(campaignLabel(campaign)),
        ].join(' · '),
        clockTime(campaign.createdAt),
      ]}
      onPress={() => navigate('ClaimHongbao', { code: campaign.code })}
    />
  )

  return (
    <RewardList name="sent" load={load} emptyIcon="packet" emptyText="还没有发过红包">
      {(packets) =>
        packets.map((packet) => {
          // The marker has to be handled before the `in` check below, which throws on a string.
          if (packet === 'incomplete') {
            return (
              <Text key={packet} role="alert" style={[S.emptyText, { marginBottom: 12 }]}>
                {t('部分红包没有加载出来,请下拉再试')}
              </Text>
            )
          }
          // Only packets have an `id`; campaigns are recognised by its absence and are keyed by
          // their code.
          return 'id' in packet ? row(endedById[packet.id] ?? packet) : linkRow(packet)
        })
      }
    </RewardList>
  )
}
