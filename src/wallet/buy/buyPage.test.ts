/*
 * Checks the provider's URL both as parsed parameters and as text.
 */
import { expect, test } from 'vitest'
import { buyPage } from './buyPage'

test('encodes the key, and leaves out a missing address', () => {
  const widget = { onramperBase: 'https://buy.example/', onramperKey: 'a+b/c=' }
  const page = buyPage(widget)
  // Unencoded, the "+" would be read back as a space.
  expect(new URL(page).searchParams.get('apiKey')).toBe('a+b/c=')
  expect(page).toMatch(
    /^https:\/\/buy\.example\/\?themeName=dark&.*&onlyCryptos=usdt,usdc,eth,bnb$/,
  )
  expect(buyPage(widget, '0xAb')).toBe(`${page}&wallet=USDT_BSC:0xAb`)
})
