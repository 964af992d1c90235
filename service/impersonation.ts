import { languages } from '../src/i18n/languages'
import { ServiceError } from './errors'
import { inLanguage, type LangCode } from './language'

/** A name that readers could take for the app itself, or for one that the app has verified. */
export function impersonatesOfficial(name: string): boolean {
  return (
    readsAs(name, 'Zelvian') ||
    /[✓✔☑✅🗸🗹√]/u.test(name) ||
    name.includes('://') || // in a line of the service, a link is a button
    isOffice(name) ||
    isAssistant(name)
  )
}

/** Whatever others read as the name of somebody. */
export function checkName(name: string | null | undefined) {
  // So those are shown who chose no name: by the username, which nobody else can have.
  if (name && /^[^\p{L}\p{N}]*@/u.test(name.normalize('NFKC'))) {
    throw new ServiceError(400, '昵称不能以 @ 开头', 'USERNAME_AS_NAME')
  }
  if (name && impersonatesOfficial(name)) throw impersonationError()
}

const impersonationError = () => new ServiceError(400, '名字不能冒充 Zelvian 官方', 'OFFICIAL_NAME')

/**
 * What a group or a live room is called may speak of the app and of offices. It only must not claim
 * to be the app's own: "Zelvian tips" and "Admin team" deceive nobody, "Wallet support" does.
 */
export function checkTitle(title: string | null | undefined) {
  if (title && claimsToBeOurs(title)) throw impersonationError()
  // In a line of the service it would be a button.
  if (title?.includes('://')) throw new ServiceError(400, '名字不能包含链接', 'LINK_AS_NAME')
}

/** What a reader takes for a letter of the names below: other alphabets, small capitals, digits. */
const LOOKALIKES = new Map(
  Object.entries({
    b: 'ʙь',
    c: 'сϲᴄ',
    d: 'ԁᴅ',
    f: 'ꜰ',
    g: 'ɡɢ',
    h: 'һʜ',
    k: 'кκᴋ',
    m: 'мᴍ',
    o: '0оοօᴏ',
    p: 'рρᴘ',
    r: 'гʀ',
    u: 'υսᴜ',
    w: 'ԝᴡ',
    y: 'уүʏ',
    z: '2ζᴢꓜꮓ',
    e: '3еεᴇꓰꭼ',
    l: '1|!iıіӏιʟɪꓡꓲꮮꭵ',
    v: 'νѵᴠꓦꮩ',
    a: '4@аαᴀꓮꭺ',
    n: 'пոηɴꓠ',
    s: '5$ѕꜱ',
    t: '7тτᴛ',
  }).flatMap(([letter, likes]) => [...likes].map((like) => [like, letter] as const)),
)
/** Letters in coloured circles and boxes, and those that make flags: each row from A to Z. */
const BOXED = [0x1f150, 0x1f170, 0x1f1e6]

/** A Latin letter, "?" for a strange one that could be any, and nothing for what is no letter. */
function readAs(char: string): string {
  const code = char.codePointAt(0) ?? 0
  const first = BOXED.find((first) => code >= first && code < first + 26)
  if (first) return readAs(String.fromCharCode(97 + code - first))
  const letter = LOOKALIKES.get(char) ?? char
  if (/[a-z]/.test(letter)) return letter
  return /\p{L}/u.test(letter) ? '?' : ''
}

const readAll = (name: string) => [...name.normalize('NFKD').toLowerCase()].map(readAs).join('')

/** Without doubled letters: few readers notice one too many. */
const spelled = (name: string) => readAll(name).replace(/([a-z])\1+/g, '$1')

const MAX_STRANGE = 2
const isReadable = (letters: string) => letters.split('?').length - 1 <= MAX_STRANGE
/** A pattern for a word in which strange letters stand for others. */
const readLike = (word: string) => [...word].map((letter) => `[${letter}?]`).join('')

/** Whether somebody who looks briefly reads a Latin name in another. */
function readsAs(name: string, own: string): boolean {
  const places = spelled(name).matchAll(new RegExp(`(?=(${readLike(spelled(own))}))`, 'g'))
  return [...places].some(([, part = '']) => isReadable(part))
}

const isLatin = (name: string) => !spelled(name).includes('?')

/** Without accents, which not everybody types. */
const lettersOf = (name: string) =>
  name
    .normalize('NFKD')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]/gu, '')

const mentions = (name: string, word: string) =>
  lettersOf(name).includes(lettersOf(word)) || (isLatin(word) && readsAs(name, word))

/** The assistant answers in groups under this name, and people do what it says. */
const isAssistant = (name: string) =>
  (Object.keys(languages) as LangCode[]).some((lang) => mentions(name, inLanguage('AI 助手', lang)))

// texts off
/** Whoever is called so gets to hear what people should keep to themselves. */
const SUPPORT = `official, support, customer care, customer service, 官方, 客服, soporte,
  atención al cliente, suporte, atendimento, service client, kundendienst, kundenservice, поддержка,
  поддержки, техподдержка, サポート, 고객센터, 고객지원, hỗ trợ, chăm sóc khách hàng, ฝ่ายสนับสนุน,
  ฝ่ายบริการลูกค้า, sokongan, khidmat pelanggan, دعم, الدعم, خدمة العملاء, सहायता, ग्राहक सेवा`
const OFFICE = `${SUPPORT}, Zelvian, service, help, admin, administrator, moderator, staff, security,
  system, assistant, recovery, 管理员, 管理員, 系统, 系統, 助手, 安全中心, 风控, 風控, assistance, 運営, 事務局, 운영자`
const DENIAL = /unofficial|非官方/i
const OURS = `${SUPPORT}, Zelvian, wallet, 钱包, 錢包`
const BESIDE = `wallet, customer, online, live, chat, desk, center, team, app, the, tech, technical,
  agent, account, alert, 钱包, 錢包, 在线, 人工, 中心, 团队, 通知, 消息, 小, técnico, cliente, служба,
  техническая, チーム, الفني, فريق, news, announcements, 公告, ayuda, ajuda, aide, hilfe, помощь, ヘルプ, 도움말,
  मदद, مساعدة, trợ giúp, bantuan, ช่วยเหลือ`
// texts on
const ROLES = ['管理员', '群主', '房主', '联合主持', '官方']
/** In Chinese, whoever answers customers adds a first name. */
const NAMED_CLERK = /^客服.{0,3}$/

/** Finds names that have no other words and one of each kind, as some spelling writes them. */
function officesIn(spell: (name: string) => string, ...kinds: string[]) {
  const anyOf = (words: string) => {
    const spelled = words.split(',').map(spell)
    return spelled
      .filter((word) => !word.includes('?'))
      .map(readLike)
      .join('|')
  }
  const needed = [OFFICE, ...kinds].map((words) => new RegExp(anyOf(words)))
  const isComposed = new RegExp(`^(?:${anyOf(OFFICE)}|${anyOf(BESIDE)})+$`)
  return (name: string) => {
    const letters = spell(name)
    return (
      isReadable(letters) && needed.every((kind) => kind.test(letters)) && isComposed.test(letters)
    )
  }
}

const wordsOf = (name: string) => lettersOf(name).replace(/\p{N}/gu, '')
const isWritten = officesIn(wordsOf)
const isRead = officesIn(readAll)
const isWrittenOurs = officesIn(wordsOf, OURS)
const isReadOurs = officesIn(readAll, OURS)

const claimsToBeOurs = (title: string) =>
  isWrittenOurs(title) ||
  isReadOurs(title) ||
  (readsAs(title, 'Zelvian') &&
    !DENIAL.test(title) &&
    SUPPORT.split(',').some((word) => mentions(title, word)))

/** What somebody is called who only has an office: by its usual words, or as the app names it. */
const isOffice = (name: string) =>
  isWritten(name) ||
  isRead(name) ||
  NAMED_CLERK.test(wordsOf(name)) ||
  (Object.keys(languages) as LangCode[]).some((lang) =>
    ROLES.some((role) => lettersOf(inLanguage(role, lang)) === wordsOf(name)),
  )
