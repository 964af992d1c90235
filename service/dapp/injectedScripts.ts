import { z } from 'zod'
import type { Service } from '../context'
import { text } from '../fields'
import { takes } from '../requests'

/** After this time, the page loads without a wallet. */
const SCRIPT_TIMEOUT_MS = 2000

type Script = { text: Promise<string>; set(text: string): void }

/**
 * In a browser, the app can't inject scripts into a page of another origin. The page loads them from here
 * instead, under a random name that only the app knows.
 */
export function injectedScripts({ app }: Service) {
  const scripts = new Map<string, Script>()

  function scriptOf(name: string): Script {
    const known = scripts.get(name)
    if (known) return known
    let set: Script['set'] = () => {}
    const text = new Promise<string>((resolve) => {
      set = resolve
    })
    const script = { text, set }
    scripts.set(name, script)
    setTimeout(() => {
      set('')
      scripts.delete(name)
    }, SCRIPT_TIMEOUT_MS)
    return script
  }

  const named = { params: { name: text(100) } }
  app.get(
    '/dapps/first/:name',
    { ...takes(named), config: { userContent: true } },
    async ({ params }, reply) =>
      reply
        .headers({ 'cache-control': 'no-store', 'x-content-type-options': 'nosniff' })
        .type('text/javascript; charset=utf-8')
        .send(await scriptOf(params.name).text),
  )
  app.post(
    '/dapps/first/:name',
    takes({ ...named, body: { script: z.string().max(1_000_000) } }),
    ({ params, body }) => {
      scriptOf(params.name).set(body.script)
      return {}
    },
  )
}
