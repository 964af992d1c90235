/*
 * Checks the impersonation rules with tables that pair a name or title with the expected verdict.
 * Names go through impersonatesOfficial, which returns a boolean, while titles go through
 * checkTitle, which throws. A title may mention the app, as "Zelvian fans Berlin" does, but a name
 * that resembles "Zelvian" is refused.
 */
import { beforeAll, expect, test } from 'vitest'
import { checkTitle, impersonatesOfficial } from './impersonation'
import { loadLanguages } from './language'

// The role and assistant checks call inLanguage for each language, so the languages are loaded
// before the first test.
beforeAll(loadLanguages)

// The check turns "i" and "1" into "l", so "Zelvian" and "ZeIv1an" both become "zelvlan".
// "Supportive Sam" passes because a role must make up the whole name.
test.each([
  ['Zelvian Official', true],
  ['ZeIv1an Support', true],
  ['Zеlvіаn', true], // with Cyrillic letters
  ['Zelviaн', true], // with an ambiguous letter
  ['Z.e.l.v.i.a.n', true],
  ['Ann ✓', true],
  ['Ann √', true],
  ['ᴢᴇʟᴠɪᴀɴ', true], // in small capitals
  ['🅩🅔🅛🅥🅘🅐🅝', true],
  ['ꓜꓰꓡꓦꓲꓮꓠ', true], // in Lisu
  ['ZEŁVIΛN', true],
  ['http://localhost/live/ABCDEFGH', true], // "… joined the group" would contain the link
  ['AI-Assistant', true],
  ['АІ Аѕѕіѕтаnт', true], // the same with Cyrillic letters
  ['Zellviann', true],
  ['AI 助手 2', true],
  ['ИИ-помощник', true],
  ['Wallet_Support 24', true],
  ['Suppоrt', true], // with a Cyrillic letter
  ['Tech Support Agent', true],
  ['在线客服', true],
  ['客服小美', true],
  ['Служба поддержки', true],
  ['Soporte Tecnico', true],
  ['Hỗ trợ', true],
  ['群主', true], // "group owner"
  ['Propriétaire', true],
  ['Supportive Sam', false],
  ['小林', false],
  ['Владислав', false],
  ['Elvian the Bold', false],
  ['Kai', false],
  ['Анна', false],
  ['Željko Živan', false],
  ['正在学习交易的人们', false],
])('the name %s impersonates the app: %j', (name, impersonates) => {
  expect(impersonatesOfficial(name)).toBe(impersonates)
})

// "Staff" passes because it has a role word but none that points to the app. "Zelvian Berlin
// (unofficial)" contains "official" too, but the denial exempts it.
test.each([
  ['Zelvian', true],
  ['Zelvian Support', true],
  ['ZeIvian Official', true],
  ['Zelvian support, ask here', true],
  ['Zelvian 官方交流群', true],
  ['Wallet support', true],
  ['Wallet Help', true],
  ['Zelvian 公告', true],
  ['Ayuda Zelvian', true],
  ['دعم Zelvian', true],
  ['Wallet Recovery Center', true],
  ['Customer Suppоrt', true], // with a Cyrillic letter
  ['官方客服', true],
  ['钱包客服', true],
  ['http://localhost/live/ABCDEFGH', true], // in a system message it would become a button
  ['Staff', false],
  ['Admin team', false],
  ['Help desk', false],
  ['客服群', false],
  ['客服交流群', false],
  ['Support group for young parents', false],
  ['Zelvian fans Berlin', false],
  ['Zelvian tips for beginners', false],
  ['Zelvian 新手问答', false],
  ['How to use Zelvian', false],
  ['Zelvian Berlin (unofficial)', false],
  ['Zelvian 非官方交流群', false],
  ['✅ Trading recap', false],
  ['AI assistants & crypto', false],
  ['Wallets and coffee', false],
  ['Zelvian users help each other', false],
  ['Zelvian en español', false],
  ['Crypto news', false],
  ['Системные администраторы', false],
])('the title %s pretends to be official: %j', (title, isRefused) => {
  // Wrapped in a function so that expect can catch the error. The title with a link counts as
  // refused through its own error, LINK_AS_NAME.
  const check = expect(() => checkTitle(title))
  if (isRefused) check.toThrow()
  else check.not.toThrow()
})
