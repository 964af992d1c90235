import { writeFile } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { build, type Rollup } from 'vite'

/**
 * Writes the scripts that run before the key pages into scripts.json. Web views need them as text, and phone
 * builds don't contain the source of functions. Run it with `npx tsx src/account/keys/page/buildScripts.ts`.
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
