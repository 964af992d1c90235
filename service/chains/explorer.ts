import type { Movement, Service } from '../context'
import { text } from '../fields'
import { chineseOrEnglish } from '../language'
import { plainPage } from '../pages/plainPage'
import { takes } from '../requests'
import { chainMoney, evmChains } from './catalogue'
import type { Ledger, StoredLeg } from './ledger'

// texts off: the page is written in both languages
const words = {
  zh: {
    title: '交易',
    unknown: '这条链上没有这笔交易。',
    network: '网络',
    status: '状态',
    time: '时间',
    confirmed: '已确认',
    pending: '等待打包',
    failed: '失败',
  },
  en: {
    title: 'Transaction',
    unknown: 'This chain knows no such transaction.',
    network: 'Network',
    status: 'Status',
    time: 'Time',
    confirmed: 'Confirmed',
    pending: 'Waiting for a block',
    failed: 'Failed',
  },
}
// texts on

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
      const say = words[lang]
      const movements = ledger.legsOf(key, hash).map(toMovement)
      const [first] = movements
      const facts = first && [
        ['Hash', hash],
        [say.network, evmChains[key]?.name ?? chainMoney[key]?.coin ?? key],
        [say.status, say[first.status]],
        [say.time, new Date(first.at).toLocaleString(lang)],
        ...movements.map(({ from, to, amount, symbol }) => [
          `${amount} ${symbol}`,
          `${from} → ${to}`,
        ]),
      ]
      const body = facts
        ? `<dl>${facts.map(([name = '', value = '']) => `<dt>${escaped(name)}<dd>${escaped(value)}`).join('')}</dl>`
        : `<p>${say.unknown}</p>`
      return reply
        .code(facts ? 200 : 404)
        .headers({ 'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'" })
        .type('text/html; charset=utf-8')
        .send(plainPage(lang, say.title, body))
    },
  )
}
