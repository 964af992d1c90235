import { join } from 'node:path'
import { defineConfig, type Plugin } from 'vite'

/** The paths at which the app loads the pages. */
const addresses: Record<string, string> = {
  'threshold/index.html': 'vessik-v2/index.html',
  'privatekey/index.html': 'vessik-pk/index.html',
}

/** The web views of the oldest supported phones without updates. `polyfills.ts` adds what they lack. */
export const oldestWebViews = ['chrome90', 'safari15']

const pageAddresses: Plugin = {
  name: 'page-addresses',
  enforce: 'post',
  generateBundle(_options, bundle) {
    for (const file of Object.values(bundle)) {
      file.fileName = addresses[file.fileName] ?? file.fileName
    }
  },
}

/** The pages hold keys, so they run only our own scripts and connect only to the service and the nodes. */
export function contentPolicy({ asOneText = false } = {}): Plugin {
  let servers: string[] = []
  return {
    name: 'content-policy',
    configResolved({ env }) {
      const named = `${env.VITE_NODES} ${env.VITE_WALLETCONNECT_RELAY}`
      servers = named.match(/\b(http|ws)s?:\/\/[^\s/]+/g) ?? []
    },
    transformIndexHtml: () => [
      {
        tag: 'meta',
        attrs: {
          'http-equiv': 'Content-Security-Policy',
          content: [
            "default-src 'none'",
            // The app injects scripts into the page.
            `script-src ${asOneText ? '' : "'self' "}'unsafe-inline' 'wasm-unsafe-eval'`,
            `connect-src ${["'self'", ...servers, ...(asOneText ? ['data:'] : [])].join(' ')}`,
            ...(asOneText ? ['worker-src blob:'] : []),
          ].join('; '),
        },
        injectTo: 'head-prepend',
      },
    ],
  }
}

export default defineConfig({
  root: import.meta.dirname,
  base: './', // works at any path
  plugins: [pageAddresses, contentPolicy()],
  worker: { format: 'es' },
  build: {
    outDir: '../dist/workers',
    emptyOutDir: true,
    assetsDir: 'vessik-assets',
    target: oldestWebViews,
    chunkSizeWarningLimit: 1_000, // the WalletConnect client, which is loaded for the first pairing
    rolldownOptions: {
      input: Object.keys(addresses).map((page) => join(import.meta.dirname, page)),
    },
  },
})
