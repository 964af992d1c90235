import { formatFixed } from '../../src/format/figures'
import type { Service } from '../context'
import { looksLikeScam } from '../scamFilter'
import { OFFICIAL } from '../social/profileStore'
import { coinBySymbol } from '../wallet/coins'
import { dayChange, priceAt } from '../wallet/prices'
import type { Core } from './core'
import type { Message, OtherSettings } from './tables'

/** Finds the coin in a question. Next to other words, its symbol must be capitalised or start with "$". */
export function coinAskedFor(question: string) {
  const words = question.match(/\$?[A-Za-z]{2,10}/g) ?? []
  // "Is SOL near its high?" leaves only SOL: "Is" is not fully capitalised, and "near" is lower
  // case.
  const candidates = words.filter((word) => words.length === 1 || /^(\$.*|[A-Z]+)$/.test(word))
  return candidates.map((word) => coinBySymbol(word.replace('$', ''))).find(Boolean)
}

/** Returns the current price, or null if the question contains no coin. */
function priceAnswer(question: string): { body: string; values: Record<string, string> } | null {
  const coin = coinAskedFor(question)
  if (!coin) return null
  const price = priceAt(coin, Date.now())
  const change = dayChange(coin, Date.now())
  // Prices below 1 stay unrounded, because two decimals would lose most of a price like 0.0042.
  return {
    body: '{symbol} 现价 {price},24 小时涨跌 {change}%。',
    values: {
      symbol: coin.symbol,
      price: `$${price < 1 ? price : formatFixed(price, 2)}`,
      change: `${change > 0 ? '+' : ''}${change.toFixed(2)}`,
    },
  }
}

export type Assistant = ReturnType<typeof assistant>

/** The AI assistant. Welcomes new members, answers questions about prices and removes scams. */
export function assistant({ people }: Pick<Service, 'people'>, core: Core) {
  // A missing conversation or empty settings give an object without flags, which turns the group
  // features off.
  const settingsOf = (convId: number): OtherSettings =>
    JSON.parse(core.conversation(convId)?.settings ?? '{}')

  return {
    respondTo(message: Message) {
      const { convId, senderId, type, body } = message
      if (type !== 'text' || !body) return
      if (core.conversation(convId)?.type === 'single') {
        const officialId = people.idOf(OFFICIAL) as number
        // Skipping the official account's own messages keeps it from answering itself.
        if (senderId === officialId || !core.member(convId, officialId)) return
        const help = { body: '我会查币价:发送币种代号就行,例如 BTC 或 ETH。', values: {} }
        core.write({ convId, senderId: officialId, type: 'text', ...(priceAnswer(body) ?? help) })
        return
      }
      const { aiEnabled, aiModerate, aiQa } = settingsOf(convId)
      if (!aiEnabled) return
      // Only ordinary members are moderated; messages from other roles stay.
      if (aiModerate && core.role(convId, senderId) === 'member' && looksLikeScam(body)) {
        core.recall(message, true)
        core.announce(convId, '一条疑似诈骗的消息已被撤回')
        return
      }
      const question = /^@AI\b(.*)/is.exec(body)?.[1]
      if (aiQa && question !== undefined) {
        const help = { body: '我会查币价:发送「@AI BTC」就行。', values: {} }
        core.write({ convId, senderId: 0, type: 'text', ...(priceAnswer(question) ?? help) })
      }
    },
    welcome(convId: number, userId: number) {
      const { aiEnabled, aiWelcome } = settingsOf(convId)
      if (!aiEnabled || !aiWelcome) return
      // The replacement is a function so that "$&" or similar in a name is inserted literally.
      const welcomeText = aiWelcome.replaceAll('{name}', () => core.nameOf(userId))
      // Introduces the text as the admins' own, because new members trust the assistant.
      const message = { convId, senderId: 0, type: 'text', aboutId: userId } as const
      core.write({ ...message, body: '群管理员的欢迎语:{words}', values: { words: welcomeText } })
    },
  }
}
