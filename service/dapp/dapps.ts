/*
 * Registers the routes around DApps on the shared app: the Playground's files, the scripts for
 * injection, the WalletConnect library and its relay, the catalogue and the logos. The Playground
 * is addressed through `site`, a second name for a local service, so the browser treats it as
 * another origin than the app.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { Service } from '../context'
import { text } from '../fields'
import { takes } from '../requests'
import { BASE } from '../wallet/base'
import { catalogue } from './catalogue'
import { injectedScripts } from './injectedScripts'
import { createRelay } from './relay'
import { siteLogo } from './siteLogo'

/**
 * ES modules have no `require`, and its `resolve` is needed to find the folder of an installed
 * package.
 */
const require = createRequire(import.meta.url)

const read = (file: string) => readFileSync(new URL(`pages/${file}`, import.meta.url))

/**
 * Each key is the last part of the URL, followed by the file and its content type: `/dapps/sample`
 * serves `sample.html`.
 */
const pages = {
  sample: ['sample.html', 'text/html; charset=utf-8'],
  'sample.js': ['sample.js', 'text/javascript; charset=utf-8'],
  'sample.css': ['sample.css', 'text/css; charset=utf-8'],
  'wallet.js': ['wallet.js', 'text/javascript; charset=utf-8'],
  'icon.svg': ['icon.svg', 'image/svg+xml; charset=utf-8'],
} as const

/** Serves the list of DApps, their icons, and the Playground, a DApp for trying all requests. */
export function dapps(service: Service) {
  const { app, origin } = service
  const site = origin.replace('localhost', '127.0.0.1')

  for (const [name, [file, type]] of Object.entries(pages)) {
    // The files are read once at startup, so an edited page shows up only after a restart.
    const content = read(file)
    app.get(`/dapps/${name}`, { config: { userContent: true } }, (_request, reply) =>
      reply
        .headers({
          'cache-control': 'no-cache',
          'content-security-policy': `frame-ancestors ${origin}`,
          'x-content-type-options': 'nosniff',
        })
        .type(type)
        .send(content),
    )
  }

  injectedScripts(service)

  // A large file that only WalletConnect needs.
  app.get('/dapps/walletConnect.js', { config: { userContent: true } }, (_request, reply) =>
    reply
      .headers({ 'cache-control': 'public, max-age=86400', 'x-content-type-options': 'nosniff' })
      .type('text/javascript; charset=utf-8')
      .send(
        readFileSync(join(dirname(require.resolve('@walletconnect/sign-client')), 'index.umd.js')),
      ),
  )
  const { accept } = createRelay()
  app.get('/walletconnect', { websocket: true, config: { anyOrigin: true } }, accept)

  app.get(`${BASE}/dapps`, () => ({ list: catalogue(site) }))

  app.get('/api/v1/logo/dapp', takes({ query: { url: text(2000) } }), ({ query }, reply) => {
    const { url: host } = query
    return reply
      .headers({ 'cache-control': 'public, max-age=86400', 'x-content-type-options': 'nosniff' })
      .type('image/svg+xml; charset=utf-8')
      .send(site.endsWith(`//${host}`) ? read('icon.svg') : siteLogo(host))
  })
}
