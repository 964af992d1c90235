import { beforeAll, expect, test } from 'vitest'
import { loadLanguages } from './language'
import { posesAsOfficial } from './names'

beforeAll(loadLanguages)

test.each([
  ['Zelvian Official', true],
  ['ZeIv1an Support', true],
  ['Zеlvіаn', true], // with Cyrillic letters
  ['Zelviaн', true], // with one that may be read in two ways
  ['Z.e.l.v.i.a.n', true],
  ['Ann ✓', true],
  ['Ann √', true],
  ['ᴢᴇʟᴠɪᴀɴ', true], // in small capitals
  ['🅩🅔🅛🅥🅘🅐🅝', true],
  ['ꓜꓰꓡꓦꓲꓮꓠ', true], // in Lisu
  ['ZEŁVIΛN', true],
  ['http://localhost/live/ABCDEFGH', true], // "… joined the group" would invite there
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
  ['群主', true], // in a group, who leads it
  ['Propriétaire', true],
  ['Supportive Sam', false],
  ['小林', false],
  ['Владислав', false],
  ['Elvian the Bold', false],
  ['Kai', false],
  ['Анна', false],
  ['Željko Živan', false],
  ['正在学习交易的人们', false],
])('the name %s poses as the app: %j', (name, poses) => {
  expect(posesAsOfficial(name)).toBe(poses)
})
