import { expect, test } from 'vitest'
import { isolateLatin } from './bidiText'

/** Shows the marks as characters: > is right-to-left, < is left-to-right, and [ ] isolates a part. */
const showMarks = (text: string) =>
  isolateLatin(text)
    .replaceAll('\u200F', '>')
    .replaceAll('\u200E', '<')
    .replaceAll('\u2066', '[')
    .replaceAll('\u2069', ']')

test.each([
  ['0.01 ETH أُرسلت إلى 0x5290...9EE7', '>[0.01 ETH] أُرسلت إلى [0x5290...9EE7]'],
  ['السعر $3,246.04 -2.62%', '>السعر [$3,246.04] [-2.62%]'],
  ['اشتر BTC 100$ الآن', '>اشتر [BTC 100$] الآن'],
  ['إلى 0x5290...9EE7 · 03:04', '>إلى [0x5290...9EE7] · [03:04]'],
  ['ربط dApp (WalletConnect)', '>ربط [dApp] ([WalletConnect])'],
  ['محفظة Wallet 1، بـ https://', '>محفظة [Wallet 1]، بـ [https://]'],
  ['1\u200F/2\u200F/2027، 3:04 ص', '>[1]>/[2]>/[2027]، [3:04] ص'], // formatted by the platform
  ['@ada الآن على المايك', '>[@ada] الآن على المايك'],
  ['#10001 · محفظة MPC', '>[#10001] · محفظة [MPC]'],
  ['معاملة approve(0) (allowance).', '>معاملة [approve(0)] ([allowance]).'],
  ['الصفقات: 1\u20608\u20604', '>الصفقات: [1\u20608\u20604]'], // word joiners prevent a line break
  ['-453.08 (-1.65%)', '<-453.08 (-1.65%)'],
  [' · 0x5290...9EE7', '> · [0x5290...9EE7]'],
  ['Tonight: fees, and more\nالبث', '>[Tonight: fees, and more]\nالبث'],
  [' · ', ' · '], // a separator in a left-to-right text
  ['564142', '564142'],
  ['0x52908400098527886E0F7030069857D2E4169EE7', '0x52908400098527886E0F7030069857D2E4169EE7'],
])('the text %j gets the marks %j', (text, expected) => {
  expect(showMarks(text)).toBe(expected)
})
