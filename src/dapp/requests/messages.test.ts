/*
 * Checks how messages are decoded for display and which of them count as risky. The first tests
 * cover the single helpers, and the last table runs messageSheet, which combines their results.
 * The tables of risks state only how many there are, or whether there is one, so they don't depend
 * on the wording.
 */
import { expect, test } from 'vitest'
import { messageRisks } from './messageRisks'
import { base64Preview, isUnreadable, messageSheet, msgPreview, textRisks } from './messages'

const hex = (text: string) => `0x${Buffer.from(text).toString('hex')}`

// Digits are decoded even without 0x. If the result isn't readable text, the message comes back as
// it was.
test.each([
  [hex('Hello'), 'Hello'],
  [hex('你好\n2'), '你好\n2'],
  ['48656c6c6f', 'Hello'],
  ['0xff', '0xff'], // not readable as text
  [hex('a\u0000b'), hex('a\u0000b')], // contains an invisible character
  ['Just text', 'Just text'],
])('the preview of %j is %j', (message, preview) => {
  expect(msgPreview(message)).toBe(preview)
})

// The length matters: at exactly 32 bytes, a text could be a hash and has to look like plain
// writing. "kR3" fails because of the capital inside a word, while "Login: 5f3a9c0e7b" passes. At
// other lengths, being readable is enough.
test.each([
  ['a hash', `0x${'ff'.repeat(32)}`, true],
  ['a hash that consists of printable characters', hex('k~%Zq|"9[w}@r;L<0^aT`/u$G{e=#*8&'), true],
  ['the same hash as text', 'k~%Zq|"9[w}@r;L<0^aT`/u$G{e=#*8&', true],
  ['a readable hash from a brute-force search', 'kR3 Zq:9pWb,rXL0-aT_uuG.eH7 M8dQ', true],
  ['a text with invisible characters', 'Pay \u0000\u0007 to Bob', true],
  ['a text as long as a hash', hex('Login: 5f3a9c0e7b, valid 5 hours'), false],
  ['another text as long as a hash', 'Welcome to Zelvian, please sign!', false],
  ['a longer text', hex('I agree to the terms (of today) & sign them.'), false],
])('isUnreadable recognizes %s', (_, message, isNone) => {
  expect(isUnreadable(message)).toBe(isNone)
})

test.each([
  ['Welcome! Sign in at https://www.bank.example/login, nonce 7', 'bank.example', 0],
  ['Welcome! The terms are at https://docs.bank.example', 'app.bank.example', 0],
  ['Welcome! Sign in at https://bank.example/login, nonce 7', 'evil.example.org', 1],
  ['By signing you agree to our terms (bank.example/legal). Nonce: 7', 'bank.example', 0],
  ['By signing you agree to our terms (bank.example/legal). Nonce: 7', 'evil.example.org', 1],
  ['Sign in to bank.example.', 'evil.example.org', 1],
  ['登录bank.example,随机数 70707', 'evil.example.org', 1],
  ['Site:bank.example Nonce:70707', 'evil.example.org', 1],
  ['Welcome to BANK.EXAMPLE! Nonce: 70707', 'evil.example.org', 1],
  ['Welcome.Version 2027.2 of the terms, for ann.lee@mail.example and ann.eth.', 'bank.example', 0],
  ['Welcome! Please sign to show that this is your wallet.', 'bank.example', 1],
  ['Access your account.\n\nOnly sign this message for a trusted client!', 'bank.example', 1],
  ['Sign this message to access the exchange: 0xab with key nonce: 0', 'bank.example', 1],
  ['{"account_number":"70707","msgs":[{"type":"cosmos-sdk/MsgSend"}]}', 'bank.example', 1],
  ['Welcome to https://bank.pages.dev!', 'evil.pages.dev', 1],
  [
    '登录 https://bank.example:8080，五分钟内有效。欢迎来到 https://bank.example！',
    'bank.example',
    0,
  ],
  ['Welcome to https://id.bank.co.uk!', 'www.bank.co.uk', 0],
  ['Access zkSync.\nOnly sign this for a trusted client!\nChain ID: 42161', 'bank.example', 1],
  ['Sign this message to generate your private trading key', 'bank.example', 1],
  ['Accessing keys of package 0x9 for 9 mins from 2027-01-02, session key q1', 'bank.example', 1],
])('%j on %s has %i risks', (text, host, risks) => {
  expect(textRisks(text, host)).toHaveLength(risks)
})

// Sites control the length of a message, so the patterns must not backtrack at length over 200,000
// characters. The limit at the end is in milliseconds.
test("a long text from WalletConnect doesn't block the app", () => {
  expect(textRisks(`https://${'.'.repeat(200_000)}a`, 'bank.example')).toHaveLength(1)
  expect(messageRisks('a'.repeat(200_000), '')).toHaveLength(1)
}, 1000)

/** An address that starts with a zero byte, as one key in half a million has. */
const SHORT_SOL = '1uNMDdu3Ls2qwevXh3ug7D2czsP3Ja8Q2dBHaf1C4Z'

/**
 * Imitates the first line of a standard sign-in, which names the site and the kind of account.
 */
const signIn = (chain: string) =>
  btoa(`bank.example wants you to sign in with your ${chain} account:`)

// The third column overrides parts of the requester. Several texts carry a nonce, so that the risk
// of a reusable signature doesn't hide what the row is about. The trading key has 80 digits after
// "pubkey", whereas the 64 digits after "nonce" must not count as a key.
test.each([
  ['a sign-in at another site', signIn('Solana'), { host: 'evil.example' }, true],
  ['a sign-in at the requesting site', signIn('Sui'), {}, false],
  ['a sign-in at an unverified site', signIn('Ethereum'), { isLinked: true }, true],
  [
    'a sign-in without the standard format at an unverified site',
    btoa('Sign in to bank.example, nonce 7'),
    { isLinked: true },
    true,
  ],
  [
    'a message that grants permissions',
    btoa('I authorize the URI to act on my behalf: sign'),
    {},
    true,
  ],
  [
    "a text that names the wallet's own account",
    btoa(`Link 0x${'aB'.repeat(20)}, nonce 5f3a9c0e`),
    {},
    false,
  ],
  ['a payout to another address', btoa(`Pay my reward to 0x${'1'.repeat(40)}`), {}, true],
  [
    'a payout to a Bitcoin address',
    btoa('Pay my reward to 3J98t1WpEZ73CNmQviecrnyiWrnqRhWNLy, nonce 5f3a9c0e'),
    {},
    true,
  ],
  [
    'a payout to a short Solana address',
    btoa(`Pay my reward to ${SHORT_SOL}, nonce 5f3a9c0e`),
    {},
    true,
  ],
  [
    'the registration of a trading key',
    btoa(`Register account\n\npubkey: 0x${'7a3f'.repeat(20)}\nnonce: 0x0000000000000001`),
    {},
    true,
  ],
  ['a sign-in with a long nonce', btoa(`Sign in, nonce: 0x${'7a3f'.repeat(16)}`), {}, false],
  ['an exchange order as hexadecimal digits', btoa('c8d5a65e2234f55d'.repeat(6)), {}, true],
  ['an exchange order as JSON', btoa('{"side":"ask","price":"0.01","amount":"9"}'), {}, true],
  ['a sign-in with a UUID', btoa('f81d4fae-7dec-11d0-a765-00a0c91e6bf6'), {}, false],
  ['binary data', btoa('\u0001\u0002'), {}, true],
  ['a readable hash from a brute-force search', btoa('kR3 Zq:9pWb,rXL0-aT 7071.eH7 M8d'), {}, true],
  ['a text as long as a hash', btoa('Login: 5f3a9c0e7b, valid 5 hours'), {}, false],
])('the risks of a message are the same on all chains: %s', (_, message, site, isRisky) => {
  // In lower case, unlike the "aB" address in the table, so the comparison has to ignore case.
  const addresses = { EVM: `0x${'ab'.repeat(20)}` }
  // With String as the translator, texts stay as they are. The site comes last to replace the
  // default host.
  const asker = { host: 'bank.example', wallet: { addresses }, t: String, ...site }
  // For binary data the preview is null, which the sheet reports as a risk.
  const sheet = messageSheet(asker, { network: '', preview: base64Preview(message) })
  expect(sheet.risks.length > 0).toBe(isRisky)
})
