const { join } = require('node:path')
const { getDefaultConfig } = require('expo/metro-config')
const { require: load } = require('tsx/cjs/api')
const { codeFiles } = require('./scripts/codeSplitting.cjs')

const { forApp, missingIn, readSettings } = load('./scripts/settings.ts', __filename)

const settings = readSettings()
for (const line of missingIn(settings)) console.warn(line)
process.env.EXPO_PUBLIC_SETTINGS = JSON.stringify(forApp(settings)) // src/platform/settings.ts reads it
// Expo's fetch on iOS never settles if the connection breaks off while it reads a response, not even
// when the request is aborted. On Android it returns the truncated response as if it were complete.
process.env.EXPO_PUBLIC_USE_RN_FETCH = '1'
// Makes default imports run at their first use, too, and the code a tenth smaller. The importing module
// doesn't notice when an exported variable changes, so the linter allows only constant ones.
process.env.EXPO_UNSTABLE_LIVE_BINDINGS = 'false'

const config = getDefaultConfig(__dirname)
// Compiled files contain their folder's path and these variables. All clones share one cache.
const { EXPO_PUBLIC_SETTINGS, EXPO_PUBLIC_USE_RN_FETCH } = process.env
config.cacheVersion = [__dirname, EXPO_PUBLIC_SETTINGS, EXPO_PUBLIC_USE_RN_FETCH].join()

// Modules run at their first use, because the first screen imports much that it doesn't need yet.
config.transformer.getTransformOptions = async () => ({
  transform: { experimentalImportSupport: true, inlineRequires: true },
})

const app = join(__dirname, 'index.ts')
const specialModules = {
  english: join(__dirname, 'src/i18n/tables/english.ts'),
  headStart: join(__dirname, './src/app/preload.ts'),
  importCode: require.resolve('expo/internal/async-require-module'),
}
const { customSerializer, getModulesRunBeforeMainModule } = config.serializer
config.serializer.customSerializer = async (entry, scripts, graph, options) => {
  const bundled = await customSerializer(entry, scripts, graph, options)
  // The app also works with `return bundled`, the bundler's own code splitting, but starts more slowly.
  // Phone builds and their key pages have a single file.
  const hasFiles = entry === app && graph.transformOptions.platform === 'web' && bundled.artifacts
  if (!hasFiles) return bundled
  const others = bundled.artifacts.filter(({ type }) => type !== 'js')
  const runFirst = getModulesRunBeforeMainModule(entry)
  const code = codeFiles(entry, specialModules, scripts, graph, options, runFirst)
  return { ...bundled, artifacts: [...code, ...others] }
}

/** Phone builds contain the key pages, built with the same settings. */
async function withKeyPages() {
  const { buildPhoneWorkers } = await import('./scripts/prepare.js')
  if (!(await buildPhoneWorkers())) throw new Error('The key pages could not be built')
  return config
}

module.exports = process.env.KEY_PAGES === 'built' ? config : withKeyPages()
