/*
 * Serves an HTML page about one transaction, in Chinese or English depending on the request
 * headers. The handler takes the hash from the URL, reads the stored legs from the ledger and
 * turns them into movements with `toMovement`. The first movement supplies the status and time,
 * and each one adds a row with its amount and addresses.
 */
import type { Movement, Service } from '../context'
import { text } from '../fields'
import { chineseOrEnglish } from '../language'
import { plainPage } from '../pages/plainPage'
import { takes } from '../requests'
import { chainMoney, evmChains } from './catalogue'
import type { Ledger, StoredLeg } from './ledger'

// texts off: the page is written in both languages
const STATUS = {
  confirmed: ['已确认', 'Confirmed'],
  pending: ['等待打包', 'Waiting for a block'],
  failed: ['失败', 'Failed'],
}

/**
 * Token symbols can come from contracts, so they may contain markup. One pass turns `<` into
 * `&#60;` without escaping the new `&` again.
 */
const escaped = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`)

/** Block explorer of the local chains. Shows a transaction like public explorers do. */
export function explorer(
  { app }: Service,
  ledger: Ledger,
  toMovement: (leg: StoredLeg) => Movement,
) {
  // Each public explorer has its own URL format, but all of them end in the hash.
  app.get(
    '/chain/explorer/:key/*',
    takes({ params: { key: text(20), '*': text(1000) } }),
    ({ params, headers }, reply) => {
      const { key, '*': path } = params
      // `tx/0xab` gives `0xab`; a trailing slash gives an empty hash.
      const hash = path.split('/').at(-1) ?? ''
      const lang = chineseOrEnglish(headers)
      const localized = ([zh = '', en = '']: string[]) => (lang === 'zh' ? zh : en)
      const movements = ledger.legsOf(key, hash).map(toMovement)
      const [first] = movements
      // Stays undefined for a transaction without legs, which selects the 404 answer below.
      const facts = first && [
        ['Hash', hash],
        [localized(['网络', 'Network']), evmChains[key]?.name ?? chainMoney[key]?.coin ?? key],
        [localized(['状态', 'Status']), localized(STATUS[first.status])],
        [localized(['时间', 'Time']), new Date(first.at).toLocaleString(lang)],
        ...movements.map(({ from, to, amount, symbol }) => [
          `${amount} ${symbol}`,
          `${from} → ${to}`,
        ]),
      ]
      const body = facts
        ? `<dl>${facts.map(([name = '', value = '']) => `<dt>${escaped(name)}<dd>${escaped(value)}`).join('')}</dl>`
        : `<p>${localized(['这条链上没有这笔交易。', 'This chain knows no such transaction.'])}</p>`
      return reply
        .code(facts ? 200 : 404)
        .headers({ 'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'" })
        .type('text/html; charset=utf-8')
        .send(plainPage(lang, localized(['交易', 'Transaction']), body))
    },
  )
}
// texts on
