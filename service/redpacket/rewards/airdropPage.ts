import { readFileSync } from 'node:fs'
import type { Service } from '../../context'

const files = {
  '': ['index.html', 'text/html; charset=utf-8'],
  'page.js': ['page.js', 'text/javascript; charset=utf-8'],
  'page.css': ['page.css', 'text/css; charset=utf-8'],
} as const

/** The web page of the airdrop. The app shows it and tells it who is signed in. */
export function airdropPage({ app }: Service) {
  for (const [name, [file, type]] of Object.entries(files)) {
    const content = readFileSync(new URL(`page/${file}`, import.meta.url))
    app.get(`/airdrop/${name}`, (_request, reply) =>
      reply
        .headers({
          'cache-control': 'no-cache',
          'content-security-policy': "default-src 'self'; frame-ancestors 'self'",
          'x-content-type-options': 'nosniff',
        })
        .type(type)
        .send(content),
    )
  }
}
