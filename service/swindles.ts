// texts off
const SWINDLES = [
  /(助记词|私钥|恢复码|验证码).{0,12}(发给|告诉|提供|填写)/,
  /(稳赚不赔|保本高收益|带单包赚|日赚百分)/,
  /(send|give|share|tell|dm)\b.{0,24}\b(seed phrase|recovery phrase|private key|recovery code)/i,
  /\b(guaranteed (profit|returns)|double your (money|crypto|btc|eth|usdt))\b/i,
]
const WARNING = /不要|切勿|别把|never|don['’]?t|do not|nobody|no one/i
// texts on

/** Whoever warns of swindlers uses the same words. */
export const looksLikeSwindle = (text: string) => {
  const plain = text.normalize('NFKC')
  return !WARNING.test(plain) && SWINDLES.some((pattern) => pattern.test(plain))
}
