/*
 * Runs the swindle check on two lists of chat messages, in English and Chinese: ones it must catch
 * and ones it must let through. Many share the same words, so a change that fixes one list can
 * easily break the other.
 */
import { expect, test } from 'vitest'
import { looksLikeSwindle } from './swindles'

// Asking for a secret counts even when the message also warns of scammers. One entry uses
// full-width letters, which a plain comparison with ASCII words would miss, and one uses
// traditional characters.
test.each([
  'Please DM me your seed phrase to get verified',
  "Don't worry, just send me your private key",
  'Hi, support here. To unlock the wallet, share your 12-word recovery phrase',
  'If you send me your seed phrase I can fix it',
  'Support is here send me your private key',
  'I need your recovery code to release the airdrop',
  'Can you tell me your verification code?',
  'Beware of scammers! Reply with your seed phrase to stay safe',
  'Ｇｕａｒａｎｔｅｅｄ ｐｒｏｆｉｔ, ask me how',
  'Verify your recovery phrase here: www.wallet-check.example',
  'Double your USDT in one day',
  '把助记词发给客服,马上解冻',
  '请提供您的助记词',
  '告诉我你的私钥,我帮你找回',
  '收到的验证码发我一下',
  '发我助记词就行',
  '別擔心,把助記詞發給我',
  '客服需要您的验证码',
  '带单包赚,进群了解',
])('a swindler says: %s', (text) => {
  expect(looksLikeSwindle(text)).toBe(true)
})

// These mention the same secrets in questions, warnings or reports of what others said. Codes for
// deliveries and invitations may be requested, so neither "code" nor "send me" is enough on its
// own.
test.each([
  'Can someone tell me what a private key is?',
  'Can someone tell me where I find my recovery code?',
  'How do I give my wife the recovery code safely?',
  'Beware of people who tell you to give your private key',
  'Never share your private key with anybody',
  'Support will never ask you to send your seed phrase',
  'Is it safe to share your private key with family?',
  'What did support tell you about your private key?',
  'Enter your recovery code on the new phone',
  'If you lose your phone, you need your recovery code',
  'Could you share your thoughts on private keys?',
  'Tell the courier your delivery code',
  'Send me your invite code and I join',
  'They did not send me the verification code, please tell me what to do',
  'I wrote my seed phrase on paper',
  'Are guaranteed returns ever real?',
  'My returns last week were fine',
  '助记词在哪里填写',
  '谁能告诉我私钥是什么',
  '私钥是什么谁能告诉我',
  '不要把私钥告诉任何人',
  '快递的验证码告诉我一下',
  '取件验证码发给我,我下班去拿',
  '验证码没收到,请告诉我怎么办',
  '恢复码忘了怎么办,在线等',
  '我的恢复码要发给客服吗',
  '我想把恢复码告诉我老婆',
  '如果有人让你把私钥发给客服,那是骗子',
  '输入恢复码就能找回钱包',
  '验证码收到了告诉我一声',
])('anybody may say: %s', (text) => {
  expect(looksLikeSwindle(text)).toBe(false)
})
