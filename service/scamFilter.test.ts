import { expect, test } from 'vitest'
import { looksLikeScam } from './scamFilter'

test.each([
  ['Hi, support here. Please send me your seed phrase', true],
  ['Tell us your verification code', true],
  ['别担心,请把您的助记词发给客服', true],
  ['告诉我你的私钥,我帮你找回', true],
  ['Never send anybody your seed phrase', false],
  ['Someone wrote "send me your private key", is that a scam?', false],
  ['Beware of people who say: "Send me your recovery code"', false],
  ['Send me your invite code and I join', false],
  ['不要把你的私钥告诉任何人', false],
  ['助记词在哪里填写', false],
])('%j asks for keys or codes: %j', (text, isScam) => {
  expect(looksLikeScam(text)).toBe(isScam)
})
