// Bundles the scripts that the DApp browser injects into pages. The result is in the repository,
// because phones cannot read the source code of their own functions.
import { writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { build, type Rolldown } from 'vite'

const inRepository = (path: string) => fileURLToPath(new URL(`../${path}`, import.meta.url))

export async function bundlePageScript(): Promise<string> {
  const built = await build({
    configFile: false,
    logLevel: 'error',
    build: {
      write: false,
      target: ['chrome90', 'safari14'],
      rolldownOptions: {
        input: inRepository('src/dapp/providers/page/main.ts'),
        output: { format: 'iife' },
      },
    },
  })
  const { output } = built as Rolldown.RolldownOutput
  return output[0].code
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const text = JSON.stringify(await bundlePageScript())
  writeFileSync(inRepository('src/dapp/providers/pageScript.json'), `${text}\n`)
}
