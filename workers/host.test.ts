/*
 * Calls a served command through the global host, once before its deadline and once after, when
 * `ensureInTime` must reject.
 */
import { expect, test, vi } from 'vitest'
import { type Run, serve } from './host'

test('a command stops before signing if its caller has stopped waiting', async () => {
  vi.stubGlobal('ReactNativeWebView', { postMessage() {} })
  serve({
    async evmCall(args: object, run: Run) {
      run.ensureInTime()
      return args
    },
  })
  const { __vxMpcHost: host } = globalThis as unknown as {
    __vxMpcHost: { evmCall(args: object, id: string): Promise<object> }
  }
  const now = Date.now()
  // The command returns its arguments as received, so this also checks that `until` is kept from
  // it.
  expect(await host.evmCall({ to: '0x', until: now + 1000 }, '1')).toEqual({ to: '0x' })
  await expect(host.evmCall({ to: '0x', until: now - 1 }, '2')).rejects.toThrow('等待太久')
})
