import { expect, test } from 'vitest'
import { msgPreview, siweDomain } from './messages'

const hex = (text: string) => `0x${Buffer.from(text).toString('hex')}`

test.each([
  [hex('Hello'), 'Hello'],
  [hex('你好\n2'), '你好\n2'],
  ['48656c6c6f', 'Hello'],
  ['0xff', '0xff'], // no text
  [hex('a\u0000b'), hex('a\u0000b')], // with a sign that nobody sees
  ['Just text', 'Just text'],
])('%j reads as %j', (message, preview) => {
  expect(msgPreview(message)).toBe(preview)
})

const ask = ' wants you to sign in with your Ethereum account:\n0x12'

test.each([
  [`App.Example.com${ask}`, 'app.example.com'],
  [`https://www.example.com:8443/login${ask}`, 'example.com:8443'],
  [`bank.example@evil.example${ask}`, 'evil.example'],
  [`example.com.${ask}`, 'example.com'],
  [`Hello\nexample.com${ask}`, null],
  ['example.com wants your money', null],
])('%j signs in to %j', (message, site) => {
  expect(siweDomain(message)).toBe(site)
})
