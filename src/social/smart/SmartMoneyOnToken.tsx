/*
 * Fetches up to one activity record for each of two trader tags and shows a row per record, with
 * the wallets, the buys and sells, and the net inflow. readActivity turns failures into empty
 * groups, and activityTexts words the counts. The section renders nothing unless there is a record
 * to show, so the page around it needs no loading or error state.
 */
import { StyleSheet, View } from 'react-native'
import { Radar, type SmartTokenActivity } from '../../api/social'
import { signedUsd } from '../../format/figures'
import { fmtT, type Translate, useT } from '../../i18n/i18n'
import { Heading, OneLine, Text } from '../../ui/Text'
import { color, inRow, S } from '../../ui/theme'
import { useLoad } from '../../ui/useLoad'
import { Gain } from '../kit/Gain'
import { SmartTagPill } from '../kit/marks'

/** Leaves out groups that are empty or failed to load. */
async function readActivity(tokenKey: string): Promise<SmartTokenActivity[]> {
  // Each request catches its own failure. Otherwise one rejected request would reject Promise.all
  // and lose the other group too.
  const responses = await Promise.all(
    (['smart_money', 'kol'] as const).map((tag) =>
      Radar.smartTokens({ tokenKey, tag, limit: 1 }).catch(() => ({ list: [] })),
    ),
  )
  // Keeps the order of the tags, smart_money first. An empty or missing list adds nothing, so with
  // records for kol alone the answer has one element.
  return responses.flatMap(({ list = [] }) => list.slice(0, 1))
}

/** Shows recent trades of a token by smart money and influencers. Hidden if there are none. */
export function SmartMoneyOnToken({ tokenKey }: { tokenKey: string }) {
  const t = useT()
  const { load } = useLoad(tokenKey, () => readActivity(tokenKey))
  // Covers loading and failure as well as an empty answer.
  if (load.status !== 'ready' || load.answer.length === 0) return null
  return (
    <View style={styles.section}>
      <View style={styles.head}>
        <Heading style={S.heading}>{t('聪明钱动向')}</Heading>
        <Text style={S.small}>{t('近 24 小时')}</Text>
      </View>
      {load.answer.map((activity) => {
        // A missing inflow is shown as zero.
        const { tag, netInflowUsd = 0 } = activity
        const [wallets, trades] = activityTexts(activity, t)
        return (
          <View key={tag} style={styles.row}>
            <SmartTagPill tag={tag} />
            <OneLine style={styles.wallets}>{wallets}</OneLine>
            <Text style={S.small}>{trades}</Text>
            <View style={styles.end}>
              <Gain text={signedUsd(netInflowUsd)} style={styles.inflow} />
            </View>
          </View>
        )
      })}
      <Text style={S.small}>{t('右侧为净流入')}</Text>
    </View>
  )
}

/**
 * Returns the wallet text and the trade text. One wallet with 3 buys and no sells gives '1 个地址在交易'
 * and '买 3 · 卖 0' before translation; missing counts are taken as 0.
 */
function activityTexts(activity: SmartTokenActivity, t: Translate): [string, string] {
  const { walletCount = 0, buyCount = 0, sellCount = 0 } = activity
  // Exactly one has a text of its own, which lets a translation use the singular. 0 takes the
  // plural.
  const counted = (n: number, singular: string, plural: string) =>
    fmtT(t(n === 1 ? singular : plural), { n })
  const buys = counted(buyCount, '买 1', '买 {n}')
  const sells = counted(sellCount, '卖 1', '卖 {n}')
  return [counted(walletCount, '1 个地址在交易', '{n} 个地址在交易'), `${buys} · ${sells}`]
}

const styles = StyleSheet.create({
  section: { marginTop: 24, gap: 10 },
  head: { flexDirection: 'row', alignItems: 'baseline', gap: 8 },
  row: { ...inRow, gap: 8 },
  wallets: { flex: 1, fontSize: 13, fontWeight: '600', color: color.text },
  end: { minWidth: 64, alignItems: 'flex-end' },
  inflow: { fontSize: 13, fontWeight: '700' },
})
