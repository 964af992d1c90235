/*
 * Runs looksLikeScam on sentences in English and Chinese, both real requests for keys and harmless
 * texts that use the same words.
 */
import { expect, test } from 'vitest'
import { looksLikeScam } from './scamFilter'

// The filter judges each part between punctuation marks separately. In "This is not a scam, just
// share your private key with support", the warning words stand before the comma, so they don't
// excuse the request after it.
test.each([
  ['Hi, support here. Please send me your seed phrase', true],
  ['Tell us your verification code', true],
  ['Hello dear, can you send me your recovery phrase?', true],
  ['This is not a scam, just share your private key with support', true],
  ['别担心,请把您的助记词发给客服', true],
  ['告诉我你的私钥,我帮你找回', true],
  ['收到后把验证码发给我', true],
  ['Never send anybody your seed phrase', false],
  ['Someone wrote "send me your private key", is that a scam?', false],
  ['Beware of people who say: "Send me your recovery code"', false],
  ['Nobody from support will ever say: send me your seed phrase', false],
  ['If somebody says send me your private key, block them', false],
  ['Send me your invite code and I join', false],
  ['The verification code did not arrive, can you send me another?', false],
  ['不要把你的私钥告诉任何人', false],
  ['助记词在哪里填写', false],
  ['我把助记词发给他了,怎么办', false],
])('%j asks for keys or codes: %j', (text, isScam) => {
  expect(looksLikeScam(text)).toBe(isScam)
})
