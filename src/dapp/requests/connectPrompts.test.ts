/*
 * Checks how connection prompts queue up: by tab, in the order of asking, with repeated requests
 * of one site merged.
 */
import { expect, test } from 'vitest'
import { createConnectPrompts } from './connectPrompts'

test('a tab shows one connection prompt for each site, one after the other', async () => {
  const { prompts, ask } = createConnectPrompts()
  const shown = (at = '1') => prompts.getState().find(({ tab }) => tab === at)
  const { signal } = new AbortController()
  // The third request joins the first one's prompt, so two answers settle three promises, and the
  // last gets true as well.
  const answers = ['one.test', 'two.test', 'one.test'].map((host) =>
    ask(host, { evm: '0xa' }, { tab: '1', signal }),
  )
  void ask('one.test', { evm: '0xa' }, { tab: '2', signal })

  expect(shown()?.host).toBe('one.test')
  shown()?.resolve(true)
  expect(shown()?.host).toBe('two.test')
  shown()?.resolve(false)
  expect(shown()).toBeUndefined()
  expect(shown('2')?.host).toBe('one.test')
  expect(await Promise.all(answers)).toEqual([true, false, true])
})
