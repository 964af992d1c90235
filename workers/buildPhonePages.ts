import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { build, type Plugin, type Rollup } from 'vite'
import { contentPolicy, oldestWebViews } from './vite.config'

/**
 * Phone builds include the key pages, so the operator of the service can't change the code that holds the
 * keys. Each page becomes a single file that contains its worker and its wasm.
 */
const pages = { threshold: 'threshold/index.html', privateKey: 'privatekey/index.html' }

const workerInside: Plugin = {
  name: 'worker-inside',
  enforce: 'pre',
  transform: (_code, id) =>
    id.endsWith('/startKeyWorker.ts')
      ? `import KeyWorker from './keyWorker?worker&inline'
         export const startKeyWorker = () => new KeyWorker()`
      : null,
}

async function textOf(page: string): Promise<string> {
  const result = await build({
    configFile: false,
    root: import.meta.dirname,
    logLevel: 'error',
    plugins: [workerInside, contentPolicy({ asOneText: true })],
    worker: { format: 'es' },
    build: {
      write: false,
      target: oldestWebViews,
      assetsInlineLimit: () => true,
      rolldownOptions: {
        input: join(import.meta.dirname, page),
        output: { codeSplitting: false },
      },
    },
  })
  const { output } = result as Rollup.RollupOutput
  const html = output.find((file) => file.type === 'asset' && file.fileName.endsWith('.html'))
  const [script, ...others] = output.filter((file) => file !== html)
  if (html?.type !== 'asset' || script?.type !== 'chunk' || others.length > 0) {
    throw new Error(`Could not build ${page} as a single file`)
  }
  const code = script.code
    .replaceAll('</script', '<\\/script')
    // A single character beyond Latin-1 would double the size of the string in memory.
    .replace(
      /[\u0080-\uffff]/g,
      (letter) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`,
    )
  return String(html.source).replace(
    /<script type="module"[^>]*><\/script>/,
    () => `<script type="module">${code}</script>`,
  )
}

const [folder = ''] = process.argv.slice(2)
await mkdir(folder, { recursive: true })
for (const [name, page] of Object.entries(pages)) {
  await writeFile(join(folder, `${name}.json`), JSON.stringify(await textOf(page)))
}
