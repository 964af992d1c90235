// texts off
const KEYS = 'seed phrase|recovery phrase|private key|recovery code|verification code'
const KEYS_IN_CHINESE = '助记词|助記詞|私钥|私鑰|恢复码|恢復碼|验证码|驗證碼'

/**
 * Requests for keys or codes. They start a sentence, whereas warnings quote them later in the sentence.
 */
const SCAMS = [
  new RegExp(
    `(?:^|[.!?,:\\n] *)(?:please |just )*(?:send|give|tell|dm) (?:me|us) your (?:${KEYS})`,
    'i',
  ),
  new RegExp(`(?:^|[。!?,:\\n] *)请?(?:发|發|告诉|告訴|给|給)我[你您]的(?:${KEYS_IN_CHINESE})`),
  new RegExp(`(?:^|[。!?,:\\n] *)请?把[你您]的(?:${KEYS_IN_CHINESE})(?:发|發|告诉|告訴|给|給)`),
]
// texts on

/** Short on purpose: users report other scams. */
export const looksLikeScam = (text: string) => SCAMS.some((scam) => scam.test(text))
