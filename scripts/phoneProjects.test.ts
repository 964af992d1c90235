/*
 * Generates the native Android and iOS projects in a temporary copy of the repository and checks
 * with text patterns what ends up in their manifests, resources and sources. The setup copies the
 * inputs of the app configuration, links the installed packages and runs the Expo prebuild once.
 * The tests share that copy: they read its files or ask autolinking which libraries it finds
 * there. Several expected values come from the app's own modules, such as its links, languages and
 * theme, so a change there that doesn't reach the native projects fails here.
 */
import { execFileSync } from 'node:child_process'
import {
  cpSync,
  existsSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import app from '../app.json'
import { languages } from '../src/i18n/languages'
import { links } from '../src/links/linkKinds'
import { theme } from '../src/ui/theme'

const root = join(import.meta.dirname, '..')
const copy = mkdtempSync(join(tmpdir(), 'zelvian-phones-'))
const certificate = readFileSync(join(root, 'scripts/testCertificate.pem'), 'utf8')
const read = (path: string) => readFileSync(join(copy, path), 'utf8')
/**
 * Returns the first group of each match, in the order of the text. The patterns need the g flag,
 * without which matchAll throws.
 */
const matchAll = (text: string, pattern: RegExp) =>
  [...text.matchAll(pattern)].map(([, found = '']) => found)

/**
 * Runs a script from node_modules inside the copy and returns its standard output. A failing
 * program makes execFileSync throw, so a broken prebuild stops the setup.
 */
function expo(bin: string, ...args: string[]): string {
  // The entries after process.env override it, so the addresses that the tests search for don't
  // depend on the machine. The certificate's path is relative to the copy, which is the working
  // directory.
  const env = {
    ...process.env,
    CI: '1',
    EXPO_OFFLINE: '1',
    EXPO_NO_TELEMETRY: '1',
    EXPO_PUBLIC_WEB_HOST: 'https://app.example.org',
    UPDATES_URL: 'https://updates.example.org/manifest',
    UPDATES_CERTIFICATE: 'certificate.pem',
  }
  return execFileSync(process.execPath, [join('node_modules', bin), ...args], {
    cwd: copy,
    env,
    encoding: 'utf8',
  })
}

beforeAll(() => {
  for (const path of [
    'app.json',
    'app.config.js',
    'package.json',
    'index.ts',
    'assets',
    'modules',
    'react-native.config.js',
    'scripts/settings.ts',
    'src/chains/chainTable.ts',
    'src/chains/namedNodes.ts',
    'src/platform/isOwnOrigin.ts',
  ]) {
    // Also creates parent folders such as src/chains, which the single files need.
    cpSync(join(root, path), join(copy, path), { recursive: true })
  }
  writeFileSync(join(copy, 'certificate.pem'), certificate)
  symlinkSync(join(root, 'node_modules'), join(copy, 'node_modules'))
  // Has to come last: it needs the copied files, the certificate and the linked packages, and
  // writes the android and ios folders that the tests read.
  expo('expo/bin/cli', 'prebuild', '--no-install')
}, 120_000)
// Removes the link to node_modules, not the packages behind it.
afterAll(() => rmSync(copy, { recursive: true, force: true }))

test('the Android app opens its links and requests only the permissions it needs', () => {
  const manifest = read('android/app/src/main/AndroidManifest.xml')
  // Finds schemes that are the last attribute of their element; one that is followed by a host
  // doesn't match.
  expect(matchAll(manifest, /android:scheme="(\w+)"\/>/g)).toEqual(
    expect.arrayContaining(['zelvian', 'korrimo', 'wc']),
  )
  // Order and number count too: the manifest must list one path for each kind of link, in the
  // order of `links`.
  expect(
    matchAll(manifest, /android:host="app\.example\.org" android:pathPrefix="\/(\w+)\/"/g),
  ).toEqual(Object.values(links).map(({ word }) => word))

  // The lookahead skips entries marked for removal, which take a permission out instead of
  // requesting it.
  const permissions = matchAll(
    manifest,
    /<uses-permission android:name="android\.permission\.(\w+)"(?! tools:node="remove")/g,
  )
  expect(permissions.sort()).toEqual([
    'CAMERA',
    'INTERNET',
    'MODIFY_AUDIO_SETTINGS',
    'READ_EXTERNAL_STORAGE', // this and WRITE_EXTERNAL_STORAGE only up to Android 12, to save pictures
    'RECORD_AUDIO',
    'USE_BIOMETRIC',
    'USE_FINGERPRINT',
    'VIBRATE',
    'WRITE_EXTERNAL_STORAGE',
  ])
  // Libraries declare more permissions, which must be removed.
  const removed = matchAll(manifest, /android\.permission\.(\w+)" tools:node="remove"/g)
  expect(removed).toEqual(
    expect.arrayContaining(['SYSTEM_ALERT_WINDOW', 'READ_MEDIA_IMAGES', 'READ_MEDIA_VIDEO']),
  )
  // From Android 14, the app crashes at startup without this one, which protects secret screens.
  expect(removed).not.toContain('DETECT_SCREEN_CAPTURE')
})

test("the manifests of all linked libraries merge with the app's, and no GPL comes along", () => {
  const tool = 'expo-modules-autolinking/bin/expo-modules-autolinking.js'
  // Two JSON texts joined together can't be parsed as one, but the pattern below only needs the
  // text.
  const linked =
    expo(tool, 'react-native-config', '--platform', 'android', '--json') +
    expo(tool, 'resolve', '-p', 'android', '--json')
  const folders = matchAll(linked, /"sourceDir":"(.+?)"/g)
  // Without any folders, the search for clashes below would pass without having compared anything.
  expect(folders.length).toBeGreaterThan(30)

  // Maps the attributes of the application element to their values, also across line breaks.
  // Without such an element, the map is empty.
  const settings = (manifest: string) => {
    const [, text = ''] = /<application\b([^>]*)>/.exec(manifest) ?? []
    return new Map(
      [...text.matchAll(/([\w:]+)="([^"]*)"/g)].map(([, name, value]) => [name, value]),
    )
  }
  // Hides the imported app.json within this test.
  const app = settings(read('android/app/src/main/AndroidManifest.xml'))
  const replaced = app.get('tools:replace')?.split(',') ?? []
  const clashes = folders.flatMap((folder) => {
    const path = join(folder, 'src/main/AndroidManifest.xml')
    const librarySettings = existsSync(path) ? [...settings(readFileSync(path, 'utf8'))] : []
    // The manifest merger fails if a library and the app give an attribute different values,
    // unless the app names it in tools:replace. For example, android:allowBackup="true" in a
    // library clashes with "false" in the app.
    const clash = librarySettings.filter(
      ([name = '', value]) => app.has(name) && app.get(name) !== value && !replaced.includes(name),
    )
    return clash.map(([name]) => `${folder}: ${name}`)
  })
  expect(clashes).toEqual([])

  // Libraries from other repositories have no manifest to check here, and no checked licence.
  const build = read('android/app/build.gradle')
  const otherLibraries = folders.flatMap((folder) => {
    const path = join(folder, 'build.gradle')
    return existsSync(path)
      ? matchAll(readFileSync(path, 'utf8'), /['"]com\.github\.[\w-]+:([\w-]+):/g)
      : []
  })
  // A further library from there, or a second mention of this one, fails here. The loop then
  // requires that the app's build excludes the library.
  expect(otherLibraries).toEqual(['TAndroidLame'])
  for (const name of otherLibraries)
    expect(build).toMatch(new RegExp(`exclude group: .+ module: '${name}'`))
})

test('the iPhone app accepts shared content, opens its links and translates its permission requests', () => {
  const info = read('ios/Zelvian/Info.plist')
  // Without this entry, the share extension closes immediately.
  const extension = read('ios/expo-sharing-extension/Info.plist')
  expect(extension).toMatch(/<key>MainTargetUrlScheme<\/key>\s*<string>zelvian<\/string>/)
  expect(read('ios/Zelvian/Zelvian.entitlements')).toContain('applinks:app.example.org')

  // For languages without their own texts, iOS would use another language, such as Chinese.
  const localeNames = Object.keys(languages).map(
    (lang) => ({ zh: 'zh-Hans', zht: 'zh-Hant' })[lang] ?? lang,
  )
  // Both directions count: a language without texts fails, and so do texts without a language.
  expect(Object.keys(app.expo.locales).sort()).toEqual(localeNames.sort())
  const permissionKeys = matchAll(info, /<key>(NS\w+UsageDescription)<\/key>/g)
  for (const lang of Object.keys(app.expo.locales)) {
    const texts = read(`ios/Zelvian/Supporting/${lang}.lproj/InfoPlist.strings`)
    // One side is sorted and the other keeps the order of Info.plist, so the keys there must be in
    // alphabetical order.
    expect(matchAll(texts, /^(\w+) = /gm).sort()).toEqual(permissionKeys)
  }
})

test('both apps load updates from the given address, and only with the right signature', () => {
  const manifest = read('android/app/src/main/AndroidManifest.xml')
  // Brings both formats into the form "name value": `ENABLED" android:value="true` becomes
  // `ENABLED true`, and a plist key is followed directly by its value.
  const settings = [
    manifest.replace(/" android:value="/g, ' '),
    read('ios/Zelvian/Supporting/Expo.plist').replace(/<\/key>\s*</g, ' <'),
  ]
  expect(settings[0]).toContain('expo.modules.updates.ENABLED true')
  expect(settings[1]).toContain('EXUpdatesEnabled <true/>')
  for (const setting of settings) {
    expect(setting).toContain('https://updates.example.org/manifest')
    // Compares the first line after the PEM header, which avoids depending on how each format
    // writes line breaks.
    expect(setting).toContain(certificate.split('\n')[1])
  }
})

test('the first start is not mirrored on phones in Arabic', () => {
  const strings = read('android/app/src/main/res/values/strings.xml')
  expect(strings).toMatch(/ExpoLocalization_supportsRTL"[^>]*>false</)
  // Takes the text before the first mention of startReactNative, so a default that is registered
  // after it doesn't count.
  const [beforeStart] = read('ios/Zelvian/AppDelegate.swift').split('startReactNative')
  expect(beforeStart).toContain('register(defaults: ["RCTI18nUtil_allowRTL": false])')
})

test('both apps start with the splash screen, light colours and the fonts of the theme', () => {
  const resources = 'android/app/src/main/res/values'
  expect(read(`${resources}/colors.xml`)).toContain('"splashscreen_background">#1D8FEF')
  expect(read('ios/Zelvian/SplashScreen.storyboard')).toContain('SplashScreenLogo')
  expect(read(`${resources}/strings.xml`)).toMatch(/user_interface_style"[^>]*>light</)

  const faces = matchAll(
    read('android/app/src/main/java/app/zelvian/wallet/MainApplication.kt'),
    /addCustomFont\(this, "([\w-]+)"/g,
  )
  expect(faces).toEqual(expect.arrayContaining(Object.values(theme.ff)))
  // Info.plist lists file names, so only their number is compared with the faces on Android.
  expect(matchAll(read('ios/Zelvian/Info.plist'), /<string>(\w+)\.ttf</g)).toHaveLength(
    faces.length,
  )
})

test.each([
  ['android', ['vx-android', 'vx-live-keepalive', 'vx-screen-guard']],
  ['ios', ['vx-screen-guard']],
])(
  'the native modules in this repository are linked into the %s project',
  (platform, modulesHere) => {
    const found = expo(
      'expo-modules-autolinking/bin/expo-modules-autolinking.js',
      'resolve',
      '-p',
      platform,
      '--json',
    )
    const { modules } = JSON.parse(found) as { modules: { packageName: string }[] }
    // Installed packages are in this list too, so it only has to contain the modules from here.
    expect(modules.map(({ packageName }) => packageName)).toEqual(
      expect.arrayContaining(modulesHere),
    )
  },
)

test('on Android, pages run in the web view that asks before using the camera', () => {
  const tool = 'expo-modules-autolinking/bin/expo-modules-autolinking.js'
  const config = expo(tool, 'react-native-config', '--platform', 'android', '--json')
  // Autolinking copies this Java expression into the app's list of packages, so it decides which
  // class provides the web view.
  const { packageInstance } =
    JSON.parse(config).dependencies['react-native-webview'].platforms.android
  expect(packageInstance).toBe('new PermissionWebViewPackage()')
})

test('on iPhones, all dialogs of a page show the name of its site', () => {
  const webViewSource = readFileSync(
    join(root, 'node_modules/react-native-webview/apple/RNCWebViewImpl.m'),
    'utf8',
  )
  const dialogMethods = matchAll(
    read('modules/vx-screen-guard/ios/PageDialogs.m'),
    /webView:(runJavaScript\w+):/g,
  )
  // The selectors in PageDialogs.m must equal the dialog methods of the installed package, in the
  // same order. If an update of the package adds a dialog, this fails until PageDialogs.m names it
  // too.
  expect(dialogMethods).toEqual(matchAll(webViewSource, /webView:.+ (runJavaScript\w+):/g))
})
