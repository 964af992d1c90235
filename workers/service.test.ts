/*
 * Runs `callService` against a real test service with a stubbed session token. The test slows
 * `fetch` down and checks that the second long request is compressed and that the service can
 * still read it.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { startService, type TestService } from '../service/testClient'
import { wait } from '../src/platform/durations'
import { callService } from './service'

let running: TestService
beforeAll(async () => {
  running = await startService()
  vi.stubGlobal('localStorage', { getItem: () => running.signIn('ann@example.com').token })
})
afterAll(async () => {
  vi.unstubAllGlobals()
  await running.end()
})

test('long requests are compressed on a slow connection', async () => {
  const { fetch } = globalThis
  const forms: (string | undefined)[] = []
  vi.stubGlobal('fetch', async (path: string, request: RequestInit) => {
    forms.push((request.headers as Record<string, string>)['content-encoding'])
    // 120 ms is above the limit of 100 ms, so the response counts as slow.
    await wait(120)
    return fetch(new URL(path, running.service.origin), request)
  })
  const note = 'long '.repeat(5000)
  const add = (address: string) => callService('/contacts', { body: { address, note } })
  for (const address of ['first', 'second']) await add(address)
  // Both bodies exceed 10,000 characters, since the note alone has 25,000. The first is still sent
  // plain, because only a finished slow response switches compression on.
  expect(forms).toEqual([undefined, 'gzip'])
  const { list } = await callService<{ list: { address: string }[] }>('/contacts')
  expect(list.map(({ address }) => address).sort()).toEqual(['first', 'second'])
})
