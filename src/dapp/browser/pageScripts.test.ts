/*
 * Checks which page addresses get a token script, then runs one in a bare VM context to see that
 * it compares the origin once more at run time.
 */
import { runInNewContext } from 'node:vm'
import { expect, test } from 'vitest'
import { webHost } from '../../platform/settings'
import { tokenScript } from './pageScripts'

const { protocol, host } = new URL(webHost)

test.each([
  [`${webHost}/ai/`, true],
  [`${protocol}//ai.${host}/`, true],
  [`${protocol}//evil-${host}/`, false],
  [`${protocol}//${host}.evil.test/`, false],
  [`${protocol}//evil.test/?${host}`, false],
  [`ftp://${host}/`, false],
  ['not a URL', false],
])('%s gets the session token: %s', (url, isOwn) => {
  expect(tokenScript(url, 'secret') !== null).toBe(isOwn)
})

test('the token is not set if the page has navigated to another site', () => {
  // A null script would become empty and set nothing, so the first expectation below would fail.
  const script = tokenScript(webHost, 'secret') ?? ''
  const signedIn = (origin: string) => {
    const window: { vexleyToken?: string } = {}
    runInNewContext(script, { window, location: { origin } })
    return window.vexleyToken
  }
  // This needs `webHost` to be a bare origin, because `location.origin` has no path or trailing
  // slash.
  expect(signedIn(webHost)).toBe('secret')
  expect(signedIn('https://evil.test')).toBeUndefined()
})
