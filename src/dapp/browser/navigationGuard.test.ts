/*
 * Runs the navigation decision over a table of address, frame and AI-page combinations.
 */
import { expect, test } from 'vitest'
import { decideNavigation } from './navigationGuard'

const load = { kind: 'load' }
const outside = (...addresses: string[]) => ({ kind: 'outside', addresses })

// Pairs of similar rows mark the boundaries: an uppercase scheme still loads, a subframe loads
// even on the AI page, and netflix.com goes to the browser although it ends in "x.com", because
// the host pattern needs a dot or the start before the "x".
test.each([
  ['mailto:a@a.test', true, false, { kind: 'ask' }],
  ['javascript:alert(1)', true, false, { kind: 'ask' }], // rejected before the user is asked
  ['data:text/html,hi', false, false, load],
  ['HTTPS://a.test/', true, false, load],
  ['https://a.test/', true, true, { kind: 'browser', url: 'https://a.test/' }],
  ['https://ads.test/', false, true, load],
  [
    'https://www.x.com/some_one/status/1',
    true,
    true,
    outside('twitter://user?screen_name=some_one', 'https://www.x.com/some_one/status/1'),
  ],
  ['https://x.com/', true, true, outside('https://x.com/')],
  ['https://netflix.com/a', true, true, { kind: 'browser', url: 'https://netflix.com/a' }],
  ['https://t.me/club', true, true, outside('tg://resolve?domain=club', 'https://t.me/club')],
])('%s (top frame: %s, AI page: %s)', (url, isTopFrame, isEmbeddedAi, verdict) => {
  expect(decideNavigation(url, isTopFrame, isEmbeddedAi)).toEqual(verdict)
})
