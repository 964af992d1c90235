import { expect, test } from 'vitest'
import { isolateLatin } from './bidiText'

/** Shows the marks: > begins from the right, < from the left, [ ] keep an order of their own. */
const marked = (text: string) =>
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
  ['1\u200F/2\u200F/2027، 3:04 ص', '>[1]>/[2]>/[2027]، [3:04] ص'], // a date as the platform writes it
  ['@ada الآن على المايك', '>[@ada] الآن على المايك'],
  ['#10001 · محفظة MPC', '>[#10001] · محفظة [MPC]'],
  ['معاملة approve(0) (allowance).', '>معاملة [approve(0)] ([allowance]).'],
  ['الصفقات: 1\u20608\u20604', '>الصفقات: [1\u20608\u20604]'], // joined, so that no line ends within
  ['-453.08 (-1.65%)', '<-453.08 (-1.65%)'],
  [' · 0x5290...9EE7', '> · [0x5290...9EE7]'],
  ['Tonight: fees, and more\nالبث', '>[Tonight: fees, and more]\nالبث'],
  [' · ', ' · '], // between the pieces of an English sentence
  ['564142', '564142'],
  ['0x52908400098527886E0F7030069857D2E4169EE7', '0x52908400098527886E0F7030069857D2E4169EE7'],
])('%s', (text, expected) => {
  expect(marked(text)).toBe(expected)
})
