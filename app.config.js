import configPlugins from 'expo/config-plugins.js'
import { require as load } from 'tsx/cjs/api'

const settings = load('./scripts/settings.ts', import.meta.url).readSettings()

/** Paths of the links that open the app, see src/links/linkKinds.ts. */
const linkPaths = ['hongbao', 'g', 'live', 'rp', 'u']

/** The fonts of the theme. iOS uses the name inside the font file, which is the same. */
const fontFiles = {
  'Sora-SemiBold': 'sora/600SemiBold/Sora_600SemiBold.ttf',
  'Sora-Bold': 'sora/700Bold/Sora_700Bold.ttf',
  'Sora-ExtraBold': 'sora/800ExtraBold/Sora_800ExtraBold.ttf',
  'Figtree-Regular': 'figtree/400Regular/Figtree_400Regular.ttf',
  'Figtree-Medium': 'figtree/500Medium/Figtree_500Medium.ttf',
  'Figtree-SemiBold': 'figtree/600SemiBold/Figtree_600SemiBold.ttf',
  'SpaceMono-Regular': 'space-mono/400Regular/SpaceMono_400Regular.ttf',
  'SpaceMono-Bold': 'space-mono/700Bold/SpaceMono_700Bold.ttf',
}

function fontPlugin() {
  const fonts = Object.entries(fontFiles).map(([fontFamily, file]) => ({
    fontFamily,
    path: `node_modules/@expo-google-fonts/${file}`,
    weight: Number(file.match(/\d+/)),
  }))
  const android = fonts.map(({ fontFamily, path, weight }) => ({
    fontFamily,
    fontDefinitions: [{ path, weight }],
  }))
  return [
    'expo-font',
    { ios: { fonts: fonts.map(({ path }) => path) }, android: { fonts: android } },
  ]
}

/**
 * On a phone in Arabic, the first start is in English and must not be mirrored. Later the app itself sets
 * the direction. On iOS, `ExpoLocalization_supportsRTL` would reset that at every start.
 */
const withAppDirection = (config) =>
  configPlugins.withAppDelegate(withAndroidDirection(config), (delegate) => {
    const start = /didFinishLaunchingWithOptions [^{]+\{\n/
    const line = 'UserDefaults.standard.register(defaults: ["RCTI18nUtil_allowRTL": false])'
    delegate.modResults.contents = delegate.modResults.contents.replace(start, `$&    ${line}\n`)
    return delegate
  })

const withAndroidDirection = (config) =>
  configPlugins.withStringsXml(config, (xml) => {
    const name = 'ExpoLocalization_supportsRTL'
    const others = xml.modResults.resources.string?.filter((entry) => entry.$.name !== name) ?? []
    const disabled = { $: { name, translatable: 'false' }, _: 'false' }
    xml.modResults.resources.string = [...others, disabled]
    return xml
  })

/** Otherwise, a notification tapped while Android restores the app would arrive before its listener. */
const withImmediateStart = (config) =>
  configPlugins.withGradleProperties(config, (gradle) => {
    const key = 'EX_UPDATES_ANDROID_DELAY_LOAD_APP'
    gradle.modResults.push({ type: 'property', key, value: 'false' })
    return gradle
  })

/** Excludes GPL and LGPL libraries for audio compression, which the app does not use. */
const withoutAudioCompression = (config) =>
  configPlugins.withAppBuildGradle(config, (gradle) => {
    gradle.modResults.contents += `
configurations.all {
    exclude group: 'com.github.kaushik-naik', module: 'TAndroidLame'
    exclude group: 'javazoom', module: 'jlayer'
}
`
    return gradle
  })

/** Overrides the backup settings of libraries. Allows HTTP, because the DApp browser opens such sites with a warning. */
const withManifestOverrides = (config) =>
  configPlugins.withAndroidManifest(config, (manifest) => {
    const [app] = manifest.modResults.manifest.application
    app.$['tools:replace'] = 'android:allowBackup'
    app.$['android:usesCleartextTraffic'] = 'true'
    return manifest
  })

/** Signs release builds for the store. The passwords are only in environment variables. */
const withReleaseSigning = (config) =>
  configPlugins.withAppBuildGradle(config, (gradle) => {
    gradle.modResults.contents += `
if (System.getenv('ANDROID_KEYSTORE')) {
    android {
        signingConfigs {
            store {
                storeFile rootDir.parentFile.toPath().resolve(System.getenv('ANDROID_KEYSTORE')).toFile()
                storePassword System.getenv('ANDROID_KEYSTORE_PASSWORD')
                keyAlias System.getenv('ANDROID_KEY_ALIAS')
                keyPassword System.getenv('ANDROID_KEYSTORE_PASSWORD')
            }
        }
        buildTypes.release.signingConfig signingConfigs.store
    }
}
`
    return gradle
  })

/** Over-the-air updates must be signed, because their code can access all keys on a phone. */
function updatesOverTheAir() {
  const { UPDATES_URL, UPDATES_CERTIFICATE, UPDATES_CRITICAL_INDEX = 0 } = settings
  if (!UPDATES_URL) return {}
  return {
    updates: {
      url: UPDATES_URL,
      codeSigningCertificate: UPDATES_CERTIFICATE,
      codeSigningMetadata: { keyid: 'main', alg: 'rsa-v1_5-sha256' },
      checkAutomatically: 'ON_ERROR_RECOVERY', // In all other cases, the app checks for updates.
    },
    // An update only fits builds with the same native code.
    runtimeVersion: { policy: 'nativeVersion' },
    extra: { otaCriticalIndex: Number(UPDATES_CRITICAL_INDEX) },
  }
}

/** The configuration that depends on the environment. All other settings are in app.json. */
export default function appConfig({ config }) {
  const { hostname } = new URL(settings.EXPO_PUBLIC_WEB_HOST ?? 'http://localhost')
  // Phones verify app links with a file on the host, which doesn't work for localhost.
  const opensWebLinks = hostname !== 'localhost'

  return {
    ...config,
    ...updatesOverTheAir(),
    ios: { ...config.ios, associatedDomains: opensWebLinks ? [`applinks:${hostname}`] : [] },
    android: {
      ...config.android,
      googleServicesFile: settings.GOOGLE_SERVICES_FILE,
      intentFilters: opensWebLinks
        ? [
            {
              action: 'VIEW',
              autoVerify: true,
              category: ['BROWSABLE', 'DEFAULT'],
              data: linkPaths.map((word) => ({
                scheme: 'https',
                host: hostname,
                pathPrefix: `/${word}/`,
              })),
            },
          ]
        : [],
    },
    plugins: [
      ...config.plugins,
      fontPlugin(),
      withAppDirection,
      withImmediateStart,
      withoutAudioCompression,
      withManifestOverrides,
      withReleaseSigning,
    ],
  }
}
