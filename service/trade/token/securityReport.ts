/*
 * Builds a security report from fixed findings, translated for the reader, and a list of holders
 * derived from the token's chain and address.
 */
import { inLanguage, type LangCode } from '../../language'
import type { ListedToken } from '../../wallet/tokens'
import { holdersOf } from './localMarket'

/**
 * These texts are the Chinese originals, which inLanguage receives with the reader's language. The
 * keys and states stay untranslated.
 */
const items: [key: string, status: 'good' | 'warn', label: string, value: string][] = [
  ['is_open_source', 'good', '合约已开源', '是'],
  ['is_honeypot', 'good', '可正常卖出', '是'],
  ['buy_tax', 'good', '买入税', '0%'],
  ['sell_tax', 'good', '卖出税', '0%'],
  ['is_mintable', 'warn', '可增发', '是'],
  ['is_blacklisted', 'warn', '可冻结地址', '是'],
]

/** Of the dollar coins on the local list, all of which are made alike. */
export function securityReport(token: ListedToken, lang: LangCode) {
  // Repeated calls for one token give the same holders, because their accounts are hashes of its
  // address and their position.
  return {
    certik: { score: 92.4 },
    summary: {
      items: items.map(([key, status, label, value]) => ({
        key,
        status,
        label: inLanguage(label, lang),
        value: inLanguage(value, lang),
      })),
    },
    raw: {
      holder_count: 4_815_162,
      holders: holdersOf(token),
      lp_holders: [{ is_locked: 1 }, { is_locked: 0 }],
    },
  }
}
