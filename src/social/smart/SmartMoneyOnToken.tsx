import { StyleSheet, View } from 'react-native'
import { Radar, type SmartTokenActivity } from '../../api/social'
import { signedUsd } from '../../format/figures'
import { type LangCode, useT } from '../../i18n/i18n'
import { Heading, OneLine, Text } from '../../ui/Text'
import { color, inRow, S } from '../../ui/theme'
import { useLoad } from '../../ui/useLoad'
import { Gain } from '../kit/Gain'
import { SmartTagPill } from '../kit/marks'
import { useLang } from '../kit/useLang'

/** Groups without news, and those whose news did not come, are left out. */
async function readActivity(tokenKey: string): Promise<SmartTokenActivity[]> {
  const answers = await Promise.all(
    (['smart_money', 'kol'] as const).map((tag) =>
      Radar.smartTokens({ tokenKey, tag, limit: 1 }).catch(() => ({ list: [] })),
    ),
  )
  return answers.flatMap(({ list = [] }) => list.slice(0, 1))
}

/** What well-known traders did with a token on a chain; nothing when they did nothing. */
export function SmartMoneyOnToken({ tokenKey }: { tokenKey: string }) {
  const t = useT()
  const lang = useLang()
  const { load } = useLoad(tokenKey, () => readActivity(tokenKey))
  if (load.status !== 'ready' || load.answer.length === 0) return null
  return (
    <View style={styles.section}>
      <View style={styles.head}>
        <Heading style={S.heading}>{t('聪明钱动向')}</Heading>
        <Text style={S.small}>{t('近 24 小时')}</Text>
      </View>
      {load.answer.map((activity) => {
        const { tag, netInflowUsd = 0 } = activity
        const [wallets, trades] = tellActivity(activity, lang)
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

/** Written in the languages of trades, see `useLang`. */
function tellActivity(activity: SmartTokenActivity, lang: LangCode): [string, string] {
  const { walletCount = 0, buyCount = 0, sellCount = 0 } = activity
  if (lang !== 'en') {
    return [`${walletCount} 个地址在交易`, `买 ${buyCount} · 卖 ${sellCount}`] // not shown through the tables
  }
  const counted = (count: number, noun: string) => `${count} ${noun}${count === 1 ? '' : 's'}`
  return [
    `${counted(walletCount, 'wallet')} trading`,
    `${counted(buyCount, 'buy')} · ${counted(sellCount, 'sell')}`,
  ]
}

const styles = StyleSheet.create({
  section: { marginTop: 24, gap: 10 },
  head: { flexDirection: 'row', alignItems: 'baseline', gap: 8 },
  row: { ...inRow, gap: 8 },
  wallets: { flex: 1, fontSize: 13, fontWeight: '600', color: color.text },
  end: { minWidth: 64, alignItems: 'flex-end' },
  inflow: { fontSize: 13, fontWeight: '700' },
})
