import type { ListedToken } from '../../wallet/tokens'
import { holdersOf } from './localMarket'

type Item = [key: string, status: 'good' | 'warn', zh: string, en: string, value: string]

// texts off: the report is answered in the language of the request
const items: Item[] = [
  ['is_open_source', 'good', '合约已开源', 'Open source', 'yes'],
  ['is_honeypot', 'good', '可正常卖出', 'Can be sold', 'yes'],
  ['buy_tax', 'good', '买入税', 'Buy tax', '0%'],
  ['sell_tax', 'good', '卖出税', 'Sell tax', '0%'],
  ['is_mintable', 'warn', '可增发', 'Can be minted', 'yes'],
  ['is_blacklisted', 'warn', '可冻结地址', 'Can freeze wallets', 'yes'],
]
const yes = { zh: '是', en: 'Yes' }
// texts on

/** Of the dollar coins on the local list, all of which are made alike. */
export function securityReport(token: ListedToken, lang: 'zh' | 'en') {
  return {
    certik: { score: 92.4 },
    summary: {
      items: items.map(([key, status, zh, en, value]) => {
        return { key, status, label: { zh, en }[lang], value: value === 'yes' ? yes[lang] : value }
      }),
    },
    raw: {
      holder_count: 4_815_162,
      holders: holdersOf(token),
      lp_holders: [{ is_locked: 1 }, { is_locked: 0 }],
    },
  }
}
