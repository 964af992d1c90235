/*
 * Checks that lookalike letters, separators, check marks and assistant titles in several scripts
 * are recognized as posing as the app, while merely similar names pass.
 */
import { beforeAll, expect, test } from 'vitest'
import { loadLanguages } from '../language'
import { posesAsOfficial } from './profileFields'

beforeAll(loadLanguages)

test.each([
  ['Zelvian Official', true],
  ['ZeIv1an Support', true],
  ['Zеlvіаn', true], // with Cyrillic letters
  ['Z.e.l.v.i.a.n', true],
  ['Ann ✓', true],
  ['AI-Assistant', true],
  ['AI 助手 2', true],
  ['ИИ-помощник', true],
  ['Elvian the Bold', false],
  ['Kai', false],
  ['Анна', false],
])('the name %s poses as the app: %j', (name, poses) => {
  expect(posesAsOfficial(name)).toBe(poses)
})
