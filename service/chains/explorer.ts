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

const escaped = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`)

/** The block explorer of the local chains: what the public ones show of a real transaction. */
export function explorer(
  { app }: Service,
  ledger: Ledger,
  toMovement: (leg: StoredLeg) => Movement,
) {
  // Public explorers have a path of their own each; all end in the hash.
  app.get(
    '/chain/explorer/:key/*',
    takes({ params: { key: text(20), '*': text(1000) } }),
    ({ params, headers }, reply) => {
      const { key, '*': path } = params
      const hash = path.split('/').at(-1) ?? ''
      const lang = chineseOrEnglish(headers)
      const say = ([zh = '', en = '']: string[]) => (lang === 'zh' ? zh : en)
      const movements = ledger.legsOf(key, hash).map(toMovement)
      const [first] = movements
      const facts = first && [
        ['Hash', hash],
        [say(['网络', 'Network']), evmChains[key]?.name ?? chainMoney[key]?.coin ?? key],
        [say(['状态', 'Status']), say(STATUS[first.status])],
        [say(['时间', 'Time']), new Date(first.at).toLocaleString(lang)],
        ...movements.map(({ from, to, amount, symbol }) => [
          `${amount} ${symbol}`,
          `${from} → ${to}`,
        ]),
      ]
      const body = facts
        ? `<dl>${facts.map(([name = '', value = '']) => `<dt>${escaped(name)}<dd>${escaped(value)}`).join('')}</dl>`
        : `<p>${say(['这条链上没有这笔交易。', 'This chain knows no such transaction.'])}</p>`
      return reply
        .code(facts ? 200 : 404)
        .headers({ 'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'" })
        .type('text/html; charset=utf-8')
        .send(plainPage(lang, say(['交易', 'Transaction']), body))
    },
  )
}
// texts on
