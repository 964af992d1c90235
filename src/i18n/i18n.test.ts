/*
 * Checks text lookup, placeholder filling, detection of the device language, and switching
 * languages while loading is slow or fails. The platform modules are replaced by fakes that share
 * the `device` object, through which a test goes offline, answers alerts and sees restarts. The
 * language store and the loaded tables are shared as well, so later tests start with the state
 * that earlier ones left.
 */
import AsyncStorage from '@react-native-async-storage/async-storage'
import { expect, test, vi } from 'vitest'
import { isRTL } from '../platform/layoutDirection'
import { deviceLang, fmtT, initI18n, type LangCode, translate, useI18n } from './i18n'

/**
 * Vitest moves `vi.mock` calls above the imports, so the state their factories use has to be
 * hoisted too.
 */
const device = vi.hoisted(() => ({
  offline: false,
  rtl: false,
  rtlNext: false,
  answer: false,
  restarts: [] as string[],
}))
// `forceRTL` only records the direction for the next start. `isRTL` keeps returning the current
// one until the fake `reloadApp` copies it over.
vi.mock('../platform/layoutDirection', () => ({
  isRTL: () => device.rtl,
  forceRTL: (rtl: boolean) => {
    device.rtlNext = rtl
  },
}))
vi.mock('./tables/ko', () => {
  if (device.offline) throw new TypeError('Failed to fetch')
  return { KO: { 取消: '취소' } }
})
vi.mock('../platform/updates', () => ({
  reloadApp: () => {
    device.rtl = device.rtlNext
  },
}))
vi.mock('../platform/alert', () => ({
  Alert: {
    alert: (title: string, _message: string, buttons?: { onPress(): void }[]) => {
      device.restarts.push(title)
      // Presses the first button if the test wants that; alerts without buttons, such as the one
      // for a failed load, are only recorded.
      if (device.answer) buttons?.[0]?.onPress()
    },
  },
}))

test.each([
  ['en', '取消', 'Cancel'],
  ['fr', '取消', 'Cancel'], // falls back to English
  ['en', 'no such text', 'no such text'],
  ['en', '操作失败，请重试', 'Something went wrong, please try again'], // a full-width comma makes it another source text
  ['zh', '邀请好友一起用 Vexley', '邀请好友一起用 Zelvian'],
  ['en', 'Vexley!', 'Zelvian!'],
  ['en', 'toString', 'toString'],
  ['constructor', 'name', 'name'],
  ['__proto__', '取消', 'Cancel'],
])('in %s, %j is shown as %j', (lang, key, shown) => {
  expect(translate(lang as LangCode, key)).toBe(shown)
})

// The third argument replaces the source text for languages other than Chinese. No German table is
// loaded at this point, so German falls back to the English text.
test.each([
  ['zh', '合约'],
  ['en', 'Perps'],
  ['de', 'Perps'],
] as const)('a short word with several meanings is %s: %s', (lang, shown) => {
  expect(translate(lang, '合约', '永续')).toBe(shown)
})

test.each([
  ['{a} of {b}', { a: 1 }, '1 of {b}'],
  ['{a}{a}', { a: '{b}', b: 2 }, '{b}{b}'], // placeholders in values stay
  ['{a-b} {toString}', { a: 1 }, '{a-b} {toString}'],
  ['{a}', { a: '$&' }, '$&'],
])('%j filled with %j is %j', (text, values, filled) => {
  expect(fmtT(text, values as Record<string, string | number>)).toBe(filled)
})

// The script or region must directly follow "zh" to mean traditional Chinese, so "zh-Hans-HK" is
// simplified. Unsupported and empty locales give English.
test.each([
  ['zht', ['zh-Hant-TW', 'zh_TW', 'zh-HK', 'zh-MO']],
  ['zh', ['zh-Hans-CN', 'zh-Hans-HK', 'zh-SG']],
  ['pt', ['pt-BR']],
  ['ar', ['ar-EG']],
  ['en', ['en-GB', 'nl-NL', '']],
])('the language is %s on devices in %j', (lang, locales) => {
  expect(locales.map((locale) => deviceLang(locale))).toEqual(locales.map(() => lang))
})

test('switching to and from Arabic changes the layout direction after a restart', async () => {
  const selected: LangCode[] = []
  useI18n.subscribe(({ lang }) => selected.push(lang))
  const { setMode } = useI18n.getState()

  await setMode('ar')
  await setMode('en') // without a restart in between: the next start must be left-to-right again
  expect(device).toMatchObject({ rtlNext: false, restarts: ['تم تغيير اللغة'] })

  device.answer = true
  // The first "ar" asks for a restart, which the fake carries out at once; the second finds the
  // layout already right-to-left. "en" asks again and "de" doesn't, which makes three alerts with
  // the earlier one.
  for (const lang of ['ar', 'ar', 'en', 'de'] as const) await setMode(lang)
  expect(device.restarts).toHaveLength(3)
  expect(isRTL()).toBe(false)
  // The repeated "ar" is listed twice, because the store notifies its subscribers on every `set`,
  // even if the language is the same.
  expect(selected).toEqual(['ar', 'en', 'ar', 'ar', 'en', 'de'])
})

test('a language is not selected if its texts cannot be loaded, and a retry works', async () => {
  const { setMode } = useI18n.getState()
  await setMode('en')
  device.offline = true
  await setMode('ko')
  expect(useI18n.getState()).toMatchObject({ mode: 'en', lang: 'en' })

  device.offline = false
  // The failed load left no table behind, so `loadTable` tries the import again instead of reusing
  // an empty result.
  await setMode('ko')
  const { mode, lang } = useI18n.getState()
  expect([mode, translate(lang, '取消')]).toEqual(['ko', '취소'])
})

test('a language that loads slowly at startup does not replace the one chosen meanwhile', async () => {
  let respond = (_mode: string) => {}
  const stored = new Promise<string>((resolve) => {
    respond = resolve
  })
  // Has to be in place before `initI18n` runs, because that reads the storage immediately. The
  // promise stays open until `respond` is called, after the user's choice.
  vi.spyOn(AsyncStorage, 'getItem').mockReturnValueOnce(stored)
  const starting = initI18n()
  await useI18n.getState().setMode('zh')
  respond('fr')
  // Lets the startup finish first; otherwise the check could pass before "fr" had a chance to
  // overwrite "zh".
  await starting
  expect(useI18n.getState()).toMatchObject({ mode: 'zh', lang: 'zh' })
})
