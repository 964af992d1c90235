/*
 * Registers the public GET routes for coin logos, banners, the app's version data and the text
 * documents. The picture routes differ in how they reduce a request to a symbol or name; all of
 * them end in the helper picture, which sends the SVG or answers 404. The document routes choose
 * the language from the request headers and leave the HTML to documentPage.
 */
import type { FastifyReply } from 'fastify'
import type { Service } from '../context'
import type { DevSettings } from '../dev/settings'
import { ServiceError } from '../errors'
import { text } from '../fields'
import { asLanguage, chineseOrEnglish } from '../language'
import { takes } from '../requests'
import { findKey } from '../social/tokenKeys'
import { findToken } from '../wallet/tokens'
import { bannerArt } from './bannerArt'
import { coinLogo, coinOfFolder, coinOfSymbol } from './coinLogo'
import { documentPage } from './documents'

/** Tokens that need a logo, but exist on no local chain. */
const furtherTokens = new Map([
  ['0x6b175474e89094c44da98b954eedeac495271d0f', 'DAI'],
  ['0x2260fac5e5542a773aa44fbcfedf7c193bc2c599', 'WBTC'],
  ['0xc02aaa39b223fe8d0a0e5c4f27ead9083c756cc2', 'WETH'],
])

/** Serves logos, banners, the version file and documents. */
export function site({ app, origin }: Service, settings: DevSettings) {
  // Throws before it sets a header, so the 404 answer doesn't get the cache time of a picture. A
  // found picture may be cached for 86,400 seconds, which is one day.
  function picture(reply: FastifyReply, svg: string | undefined) {
    if (!svg) throw new ServiceError(404, '图片不存在', 'NO_PICTURE')
    return reply
      .headers({ 'cache-control': 'public, max-age=86400', 'x-content-type-options': 'nosniff' })
      .type('image/svg+xml; charset=utf-8')
      .send(svg)
  }

  // The ending is only cut off: ETH.png and ETH both ask for the logo ETH, and the answer is an
  // SVG in either case.
  app.get('/logos/:file', takes({ params: { file: text() } }), ({ params }, reply) =>
    picture(reply, coinLogo(params.file.replace(/\.png$/, ''))),
  )

  const repository = '/logos/repository/blockchains/:folder'
  app.get(
    `${repository}/info/logo.png`,
    takes({ params: { folder: text() } }),
    ({ params }, reply) => picture(reply, coinLogo(coinOfFolder(params.folder))),
  )
  app.get(
    `${repository}/assets/:contract/logo.png`,
    takes({ params: { folder: text(), contract: text() } }),
    ({ params }, reply) => {
      // Two folders have names that differ from the chain codes. Others only change case, so
      // polygon becomes POLYGON.
      const chain =
        { ethereum: 'ETH', smartchain: 'BSC' }[params.folder] ?? params.folder.toUpperCase()
      // The keys of furtherTokens are in lower case, so an address with checksum capitals is found
      // only after this conversion.
      const symbol =
        findToken(chain, params.contract)?.symbol ??
        furtherTokens.get(params.contract.toLowerCase())
      return picture(reply, coinLogo(coinOfSymbol(symbol ?? '')))
    },
  )

  // Looks the token up by its address, because its name could be an imitation.
  app.get(
    '/api/v1/logo/token',
    takes({ query: { chain: text(), contract: text() } }),
    ({ query }, reply) => {
      const token = findKey(`${query.chain}:${query.contract}`)
      return picture(reply, coinLogo(coinOfSymbol(token?.symbol ?? '')))
    },
  )
  app.get('/api/v1/logo/by-symbol', takes({ query: { symbol: text() } }), ({ query }, reply) =>
    picture(reply, coinLogo(coinOfSymbol(query.symbol))),
  )

  app.get('/banners/:file', takes({ params: { file: text() } }), ({ params }, reply) => {
    // The name intro-zh.svg gives the name intro and the code zh. A file that doesn't fit the
    // pattern leaves the name empty and the code undefined, and the language then falls back to
    // English.
    const [, name = '', code] = /^(\w+)-(\w+)\.svg$/.exec(params.file) ?? []
    const lang = asLanguage(code) ?? 'en'
    return picture(reply, bannerArt(name, lang))
  })

  app.get('/download/version.json', (_request, reply) => {
    reply.header('cache-control', 'no-store')
    const file = { android: { url: `${origin}/download`, version: '1.0.0', versionCode: 1 } }
    // The stored setting comes last and wins. The merge is shallow: an android object in the
    // setting replaces the whole default one, including its url.
    return { ...file, ...settings.get('versionFile') }
  })

  for (const name of ['terms', 'privacy', 'intro', 'download'] as const) {
    app.get(name === 'intro' ? '/intro/' : `/${name}`, (request, reply) => {
      const lang = chineseOrEnglish(request.headers)
      // Blocks scripts, images and other loads. Inline styles must stay allowed, because plainPage
      // puts its rules into a style element.
      return reply
        .headers({ 'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'" })
        .type('text/html; charset=utf-8')
        .send(documentPage(name, lang))
    })
  }
}
