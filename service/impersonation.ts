import { languages } from '../src/i18n/languages'
import { ServiceError } from './errors'
import { inLanguage, type LangCode } from './language'

/** The impersonation check: whether users could mistake a name for the app itself, or for a verified account. */
export function impersonatesOfficial(name: string): boolean {
  return (
    looksLike(name, 'Zelvian') ||
    /[✓✔☑✅🗸🗹√]/u.test(name) ||
    name.includes('://') || // in a system message, a link would become a button
    isRoleName(name) ||
    isAssistant(name)
  )
}

/** Refuses names of users that impersonate somebody. */
export function checkName(name: string | null | undefined) {
  // Users without a name are shown by their username, as "@username".
  if (name && /^[^\p{L}\p{N}]*@/u.test(name.normalize('NFKC'))) {
    throw new ServiceError(400, '昵称不能以 @ 开头', 'USERNAME_AS_NAME')
  }
  if (name && impersonatesOfficial(name)) throw impersonationError()
}

const impersonationError = () => new ServiceError(400, '名字不能冒充 Zelvian 官方', 'OFFICIAL_NAME')

/**
 * Refuses titles of groups and live rooms that pretend to be official. Mentioning the app or a role is
 * fine: "Zelvian tips" and "Admin team" deceive nobody, "Wallet support" does.
 */
export function checkTitle(title: string | null | undefined) {
  if (title && claimsToBeOfficial(title)) throw impersonationError()
  // In a system message, a link would become a button.
  if (title?.includes('://')) throw new ServiceError(400, '名字不能包含链接', 'LINK_AS_NAME')
}

/**
 * Characters that look like the letters of the names below: other alphabets, small capitals and digits.
 */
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
  }).flatMap(([letter, lookalikes]) =>
    [...lookalikes].map((lookalike) => [lookalike, letter] as const),
  ),
)
/** Letters in coloured circles and boxes, and regional indicators. Each range goes from A to Z. */
const BOXED = [0x1f150, 0x1f170, 0x1f1e6]

/** Returns a Latin letter, "?" for an ambiguous character, or nothing for other characters. */
function toLatin(char: string): string {
  const code = char.codePointAt(0) ?? 0
  const first = BOXED.find((first) => code >= first && code < first + 26)
  if (first) return toLatin(String.fromCharCode(97 + code - first))
  const letter = LOOKALIKES.get(char) ?? char
  if (/[a-z]/.test(letter)) return letter
  return /\p{L}/u.test(letter) ? '?' : ''
}

const toLatinLetters = (name: string) =>
  [...name.normalize('NFKD').toLowerCase()].map(toLatin).join('')

/** Removes double letters, because few readers notice an additional one. */
const spelled = (name: string) => toLatinLetters(name).replace(/([a-z])\1+/g, '$1')

const MAX_AMBIGUOUS = 2
const isReadable = (letters: string) => letters.split('?').length - 1 <= MAX_AMBIGUOUS
/** Returns a pattern for a word in which "?" can replace any letter. */
const fuzzyPattern = (word: string) => [...word].map((letter) => `[${letter}?]`).join('')

/** Whether a name looks like another, Latin name at first glance. */
function looksLike(name: string, official: string): boolean {
  const matches = spelled(name).matchAll(
    new RegExp(`(?=(${fuzzyPattern(spelled(official))}))`, 'g'),
  )
  return [...matches].some(([, part = '']) => isReadable(part))
}

const isLatin = (name: string) => !spelled(name).includes('?')

/** Ignores accents, which many people omit. */
const lettersOf = (name: string) =>
  name
    .normalize('NFKD')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]/gu, '')

const mentions = (name: string, word: string) =>
  lettersOf(name).includes(lettersOf(word)) || (isLatin(word) && looksLike(name, word))

/** The assistant posts in groups under this name, and users trust it. */
const isAssistant = (name: string) =>
  (Object.keys(languages) as LangCode[]).some((lang) => mentions(name, inLanguage('AI 助手', lang)))

// texts off
/** Users would reveal secrets to somebody with such a name. */
const SUPPORT = `official, support, customer care, customer service, 官方, 客服, soporte,
  atención al cliente, suporte, atendimento, service client, kundendienst, kundenservice, поддержка,
  поддержки, техподдержка, サポート, 고객센터, 고객지원, hỗ trợ, chăm sóc khách hàng, ฝ่ายสนับสนุน,
  ฝ่ายบริการลูกค้า, sokongan, khidmat pelanggan, دعم, الدعم, خدمة العملاء, सहायता, ग्राहक सेवा`
const ROLE_WORDS = `${SUPPORT}, Zelvian, service, help, admin, administrator, moderator, staff, security,
  system, assistant, recovery, 管理员, 管理員, 系统, 系統, 助手, 安全中心, 风控, 風控, assistance, 運営, 事務局, 운영자`
const DENIAL = /unofficial|非官方/i
const APP_WORDS = `${SUPPORT}, Zelvian, wallet, 钱包, 錢包`
const OTHER_WORDS = `wallet, customer, online, live, chat, desk, center, team, app, the, tech, technical,
  agent, account, alert, 钱包, 錢包, 在线, 人工, 中心, 团队, 通知, 消息, 小, técnico, cliente, служба,
  техническая, チーム, الفني, فريق, news, announcements, 公告, ayuda, ajuda, aide, hilfe, помощь, ヘルプ, 도움말,
  मदद, مساعدة, trợ giúp, bantuan, ช่วยเหลือ`
// texts on
const ROLES = ['管理员', '群主', '房主', '联合主持', '官方']
/** In Chinese, customer service staff add a first name. */
const SUPPORT_WITH_NAME = /^客服.{0,3}$/

/** Returns a check for names that contain only these words and at least one of each list. */
function createRoleCheck(normalize: (name: string) => string, ...kinds: string[]) {
  const anyOf = (words: string) => {
    const spelled = words.split(',').map(normalize)
    return spelled
      .filter((word) => !word.includes('?'))
      .map(fuzzyPattern)
      .join('|')
  }
  const requiredWords = [ROLE_WORDS, ...kinds].map((words) => new RegExp(anyOf(words)))
  const isComposed = new RegExp(`^(?:${anyOf(ROLE_WORDS)}|${anyOf(OTHER_WORDS)})+$`)
  return (name: string) => {
    const letters = normalize(name)
    return (
      isReadable(letters) &&
      requiredWords.every((kind) => kind.test(letters)) &&
      isComposed.test(letters)
    )
  }
}

const wordsOf = (name: string) => lettersOf(name).replace(/\p{N}/gu, '')
const isRoleByWords = createRoleCheck(wordsOf)
const isRoleByLook = createRoleCheck(toLatinLetters)
const isOfficialByWords = createRoleCheck(wordsOf, APP_WORDS)
const isOfficialByLook = createRoleCheck(toLatinLetters, APP_WORDS)

const claimsToBeOfficial = (title: string) =>
  isOfficialByWords(title) ||
  isOfficialByLook(title) ||
  (looksLike(title, 'Zelvian') &&
    !DENIAL.test(title) &&
    SUPPORT.split(',').some((word) => mentions(title, word)))

/** Whether a name consists of nothing but a role, in usual words or as the app calls it. */
const isRoleName = (name: string) =>
  isRoleByWords(name) ||
  isRoleByLook(name) ||
  SUPPORT_WITH_NAME.test(wordsOf(name)) ||
  (Object.keys(languages) as LangCode[]).some((lang) =>
    ROLES.some((role) => lettersOf(inLanguage(role, lang)) === wordsOf(name)),
  )
