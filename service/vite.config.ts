import { join, relative } from 'node:path'
import { defineConfig, type Plugin } from 'vite'

const here = import.meta.dirname

/** Each file still finds the pages and programs that lie beside it. */
const ownPlaces: Plugin = {
  name: 'own-places',
  enforce: 'pre',
  transform(code, file) {
    if (!file.startsWith(here) || !code.includes('import.meta.url')) return undefined
    const place = relative(join(here, '../dist/service'), file).replaceAll('\\', '/')
    const url = `new URL('${place}', import.meta.url).href`
    return { code: code.replaceAll('import.meta.url', url), map: null }
  },
}

/** The service as one file: it starts five times as fast as from the thousands that it is made of. */
export default defineConfig({
  root: here,
  publicDir: false,
  plugins: [ownPlaces],
  ssr: { noExternal: true, external: ['libsql', 'litesvm'] }, // these bring programs along
  build: { ssr: 'main.ts', target: 'node20', minify: false, sourcemap: true },
})
