// texts off
/** What belongs to the reader and opens a wallet, with nothing else of theirs in between. */
const YOUR_KEY = `\\b(?:your|ur)(?: (?!(?:an?|the|on|about|of|and|or|for|with|to|how|where)\\b)[\\w'’-]+){0,2}
  (?: (?:seed|recovery|secret|backup|mnemonic)(?: (?:phrase|words?|codes?))?| private keys?
  | (?:verification|login|security|sms|e-?mail|one-time|\\d-digit) code)\\b`
const HAND_OVER = 'send|give|share|tell|dm|forward|show|text|post|provide|submit|reply with'
const KEY = '(?:助[记記][词詞]|私[钥鑰]|恢[复復][码碼]|[验驗][证證][码碼])'
const SAY = '(?:[发發](?!到)|[给給]|告[诉訴]|提供|交)'
const ME = '(?:我|客服|管理[员員]|官方|群主|[过過][来來])'

const pattern = (source: string) => new RegExp(source.replace(/\n\s*/g, ''), 'i')

/** Whoever says so wants the key of somebody else, or their money. */
const SWINDLES = [
  pattern(`\\b(?:${HAND_OVER}|(?:i|we|support) (?:need|want))\\b.{0,24}${YOUR_KEY}`),
  pattern(
    `\\b(?:enter|type|import|verify|confirm)\\b.{0,24}${YOUR_KEY}.*(?:https?:|www\\.|\\w\\.\\w)`,
  ),
  pattern(
    `(?:${SAY}|填[写寫]|[输輸]入|[说說]一下|(?:我们|我們|客服)需要).{0,6}[你您]的[^发發]{0,4}${KEY}`,
  ),
  pattern(
    `${KEY}[^什怎哪谁誰何没沒忘丢丟不是]{0,8}${SAY}[给給]?${ME}(?![了老妈媽爸家朋]|一[声聲])`,
  ),
  pattern(`${SAY}[给給]?${ME}(?:一下)?${KEY}(?=$|[就即来來吧帮幫吗嗎])`),
  /稳赚不赔|保本高收益|带单包赚|日赚百分/,
  /\bguaranteed (profit|returns)\b|\bdouble your (money|crypto|btc|eth|usdt)\b/i,
]
/** Behind such words somebody warns of swindlers … */
const WARNING = /\b(never|not?|nobody|cannot|beware|who)\b|n['’]t\b|[不没沒勿别別]|有人/i
/** … or asks about them, unless they want it themselves. */
const QUESTION = /\b(what|why|how|where|when|if|is|are|do|did)\b|[哪怎]|我的|我把/i
const FOR_ME = pattern(`\\b(?:${HAND_OVER}) (?:me|us) (?:your|ur)\\b`)
const PARCEL = /(快[递遞]|包裹|取件|外[卖賣]|[驿驛]站).{0,6}[验驗][证證][码碼]/g
// texts on

/** Questions about keys and codes are welcome; only who asks for the reader's own is a swindler. */
export const looksLikeSwindle = (text: string) =>
  text
    .normalize('NFKC')
    .replace(PARCEL, '')
    .split(/[,;!?。、\n]+|\.(?=\s|$)/)
    .map((clause) => clause.trim())
    .some((clause) =>
      SWINDLES.some((swindle) => {
        const [found] = swindle.exec(clause) ?? []
        if (!found) return false
        const upToIt = clause.slice(0, clause.indexOf(found) + found.length)
        return !WARNING.test(upToIt) && (!QUESTION.test(upToIt) || FOR_ME.test(upToIt))
      }),
    )
