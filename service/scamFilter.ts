// texts off
const KEYS = '(?:seed phrase|recovery phrase|private key|recovery code|verification code)'
const KEYS_IN_CHINESE = '(?:助记词|助記詞|私钥|私鑰|恢复码|恢復碼|验证码|驗證碼)'
const GIVE_IN_CHINESE = '(?:发|發|告诉|告訴|给|給)'

/** Requests for somebody's keys or codes. */
const REQUESTS = [
  new RegExp(`\\b(?:send|give|tell|dm) (?:me|us) (?:your|ur) ${KEYS}`, 'i'),
  new RegExp(`\\bshare (?:your|ur) ${KEYS} with (?:me|us|support)`, 'i'),
  new RegExp(`${GIVE_IN_CHINESE}我[你您]的${KEYS_IN_CHINESE}`),
  new RegExp(`把[你您]的${KEYS_IN_CHINESE}${GIVE_IN_CHINESE}`),
  new RegExp(`把${KEYS_IN_CHINESE}(?:发给|發給|告诉|告訴)我`),
]
/** Words and signs of people who warn of such requests or ask about them. */
const WARNING =
  /["“「]|\b(?:never|not|nobody|some(?:body|one)|sa(?:id|ys)|scam)|n['’]t\b|[不别別勿骗騙]|有人/i
// texts on

/** Short on purpose: users report other scams. */
export const looksLikeScam = (text: string) =>
  text
    .split(/[.!?,;。!?,;\n]/)
    .some((part) => REQUESTS.some((request) => request.test(part)) && !WARNING.test(part))
