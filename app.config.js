import configPlugins from 'expo/config-plugins.js'
import { require as load } from 'tsx/cjs/api'

const settings = load('./scripts/settings.ts', import.meta.url).readSettings()

/** What stands after the host in links that open the app: see src/links/linkKinds.ts. */
const linkWords = ['hongbao', 'g', 'live', 'rp', 'u']

/** The theme's font faces. On iPhones a face goes by the name inside its file: the same. */
const faces = {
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
  const fonts = Object.entries(faces).map(([fontFamily, file]) => ({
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
const withOwnDirection = (config) =>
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
    const off = { $: { name, translatable: 'false' }, _: 'false' }
    xml.modResults.resources.string = [...others, off]
    return xml
  })

/** What is tapped while Android brings the app back would come before anybody listens. */
const withPromptStart = (config) =>
  configPlugins.withGradleProperties(config, (gradle) => {
    const key = 'EX_UPDATES_ANDROID_DELAY_LOAD_APP'
    gradle.modResults.push({ type: 'property', key, value: 'false' })
    return gradle
  })

/** Only shrinking sound files takes these, which the app never does. They come under GPL and LGPL. */
const withoutSoundTools = (config) =>
  configPlugins.withAppBuildGradle(config, (gradle) => {
    gradle.modResults.contents += `
configurations.all {
    exclude group: 'com.github.kaushik-naik', module: 'TAndroidLame'
    exclude group: 'javazoom', module: 'jlayer'
}
`
    return gradle
  })

/** What libraries say about backups never counts. Sites without https open, too, with a warning. */
const withOwnWord = (config) =>
  configPlugins.withAndroidManifest(config, (manifest) => {
    const [app] = manifest.modResults.manifest.application
    app.$['tools:replace'] = 'android:allowBackup'
    app.$['android:usesCleartextTraffic'] = 'true'
    return manifest
  })

/** Stores take no debug key. The passwords stay where the build finds them, outside of all files. */
const withOwnKey = (config) =>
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

/** New code for installed apps could read every key on a phone, so only what was signed is taken. */
function updatesOverTheAir() {
  const { UPDATES_URL, UPDATES_CERTIFICATE, UPDATES_CRITICAL_INDEX = 0 } = settings
  if (!UPDATES_URL) return {}
  return {
    updates: {
      url: UPDATES_URL,
      codeSigningCertificate: UPDATES_CERTIFICATE,
      codeSigningMetadata: { keyid: 'main', alg: 'rsa-v1_5-sha256' },
      checkAutomatically: 'ON_ERROR_RECOVERY', // else the app itself looks for them
    },
    // Each is for the builds whose native code it was made with.
    runtimeVersion: { policy: 'nativeVersion' },
    extra: { otaCriticalIndex: Number(UPDATES_CRITICAL_INDEX) },
  }
}

/** What app.json cannot say: it depends on the service that this build belongs to. */
export default function appConfig({ config }) {
  const { hostname } = new URL(settings.EXPO_PUBLIC_WEB_HOST ?? 'http://localhost')
  // Phones look up whether the app may open a host's links, which no machine of its own can prove.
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
              data: linkWords.map((word) => ({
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
      withOwnDirection,
      withPromptStart,
      withoutSoundTools,
      withOwnWord,
      withOwnKey,
    ],
  }
}
