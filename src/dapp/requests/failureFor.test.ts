/*
 * Checks which code and words a site gets for each kind of error.
 */
import { expect, test } from 'vitest'
import { termsChangedError } from '../../../workers/chains/terms'
import { KeyPageError } from '../../../workers/failures'
import { useI18n } from '../../i18n/i18n'
import { failureFor } from './failureFor'

// The node's message has no Chinese characters, so it passes through unchanged. The rejection is
// recognized by its code.
test.each([
  ['a rejection by the user', new KeyPageError('NOT_CONFIRMED', '你取消了操作'), 4001, /rejected/],
  ['an error of a node', new Error('Blockhash not found'), -32000, /^Blockhash not found$/],
  [
    'an error of the key page',
    termsChangedError({ changes: [], recipients: [], risks: [] }),
    -32000,
    /Nothing was signed/,
  ],
])('a site gets a distinct error for %s', (_, error, code, words) => {
  // Our own messages are translated, so the language must be set first.
  useI18n.setState({ lang: 'en' })
  expect(failureFor(error)).toMatchObject({ code, message: expect.stringMatching(words) })
})
