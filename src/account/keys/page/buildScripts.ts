import { writeFile } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { build, type Rollup } from 'vite'

/**
 * A web view takes the scripts that run before its page as text, and a phone build keeps no text of
 * its functions. So `npx tsx src/account/keys/page/buildScripts.ts` writes them into scripts.json.
 */
export async function buildScripts(): Promise<string> {
  const scripts = {
    threshold: await scriptOf('./thresholdPage.ts'),
    privateKey: await scriptOf('./privateKeyPage.ts'),
  }
  return `${JSON.stringify(scripts, null, 2)}\n`
}

async function scriptOf(entry: string): Promise<string> {
  const result = await build({
    configFile: false,
    logLevel: 'silent',
    build: {
      write: false,
      target: 'es2020',
      lib: { entry: fileURLToPath(new URL(entry, import.meta.url)), formats: ['iife'], name: 'vx' },
    },
  })
  const [{ output }] = result as Rollup.RollupOutput[] as [Rollup.RollupOutput]
  return `${output[0].code.trim()}\ntrue`
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  await writeFile(new URL('./scripts.json', import.meta.url), await buildScripts())
}
