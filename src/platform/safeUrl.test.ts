/*
 * Lists addresses with whether assertSafeUrl accepts them. Some refused rows disguise the scheme
 * with capitals, leading spaces or a line break, which the URL parser normalizes before the
 * comparison.
 */
import { expect, test } from 'vitest'
import { assertSafeUrl } from './safeUrl'

test.each([
  ['https://example.org/a?b=c', true],
  ['mailto:someone@example.org', true],
  ['zelvian://live/ABC123', true],
  ['javascript:alert(1)', false],
  ['  JavaScript:alert(1)', false],
  ['java\nscript:alert(1)', false],
  ['data:text/html,<script>1</script>', false],
  ['file:///data/data/app/secret', false],
  ['content://media/1', false],
  ['intent://scan/#Intent;scheme=x;end', false],
  ['blob:https://example.org/1', false],
  ['https://bank.test@evil.test/', false],
  ['no address', false],
])('%j may be opened: %s', (url, allowed) => {
  // Wrapped, because expect has to make the call itself to catch the error.
  const open = () => assertSafeUrl(url)
  if (allowed) expect(open).not.toThrow()
  else expect(open).toThrow()
})
