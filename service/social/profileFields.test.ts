import { expect, test } from 'vitest'
import { posesAsOfficial } from './profileFields'

test.each([
  ['Zelvian Official', true],
  ['ZeIv1an Support', true],
  ['Zеlvіаn', true], // with Cyrillic letters
  ['Z.e.l.v.i.a.n', true],
  ['Ann ✓', true],
  ['AI-Assistant', true],
  ['AI 助手 2', true],
  ['Elvian the Bold', false],
  ['Kai', false],
  ['Анна', false],
])('the name %s poses as the app: %j', (name, poses) => {
  expect(posesAsOfficial(name)).toBe(poses)
})
