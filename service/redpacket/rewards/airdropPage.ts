/*
 * Serves the airdrop's web page: three static files, and a generated module with the page's words
 * in the reader's language. The page's script imports that module before it draws anything, so the
 * keys of `TEXTS` must match the names the script reads. The static files are read once, at
 * registration, so an edit on disk shows only after a restart.
 */
import { readFileSync } from 'node:fs'
import { type Language, languages } from '../../../src/i18n/languages'
import type { Service } from '../../context'
import { text } from '../../fields'
import { asLanguage, inLanguage } from '../../language'
import { takes } from '../../requests'

const files = {
  '': ['index.html', 'text/html; charset=utf-8'],
  'page.js': ['page.js', 'text/javascript; charset=utf-8'],
  'page.css': ['page.css', 'text/css; charset=utf-8'],
} as const

/**
 * The script looks up `upcoming` and `ended` by a season's phase, and fills in `{n}` itself, so
 * translations must keep that placeholder.
 */
const TEXTS = {
  home: '返回应用',
  invite: '邀请好友',
  playground: '试试 DApp',
  terms: '服务条款',
  pool: '本期奖池',
  rule: '参与得 1 分,活动期间每有一位好友注册再得 1 分。奖池按积分瓜分。',
  people: '{n} 人参与',
  join: '立即参与',
  points: '已参与,当前积分:{n}',
  signIn: '登录后参与',
  reopen: '已登录?重新打开本页即可参与。',
  upcoming: '本期活动尚未开始。',
  ended: '本期活动已结束。',
  failed: '操作未成功,请检查网络后重试。',
  retry: '重试',
}

/** The airdrop's web page. The app shows it and passes it the session. */
export function airdropPage({ app }: Service) {
  app.get('/airdrop/texts.js', takes({ query: { lang: text(10) } }), ({ query }, reply) => {
    // A missing or unsupported language falls back to English.
    const lang = asLanguage(query.lang) ?? 'en'
    const { isRTL }: Language = languages[lang]
    const texts = Object.entries(TEXTS).map(([name, text]) => [name, inLanguage(text, lang)])
    return reply
      .headers({ 'cache-control': 'no-cache', 'x-content-type-options': 'nosniff' })
      .type('text/javascript; charset=utf-8')
      .send(`export default ${JSON.stringify({ ...Object.fromEntries(texts), isRTL })}`)
  })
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
