import { expect, test } from 'vitest'
import { createConnectPrompts } from './connectPrompts'

test('a site is asked about once, others wait for their turn', async () => {
  const { prompts, ask } = createConnectPrompts()
  const shown = () => prompts.getState()[0]
  const page = { tab: '1', gone: new AbortController().signal }
  const answers = ['one.test', 'two.test', 'one.test'].map((host) =>
    ask(host, { evm: '0xa' }, page),
  )

  expect(shown()?.host).toBe('one.test')
  shown()?.resolve(true)
  expect(shown()?.host).toBe('two.test')
  shown()?.resolve(false)
  expect(shown()).toBeUndefined()
  expect(await Promise.all(answers)).toEqual([true, false, true])
})
