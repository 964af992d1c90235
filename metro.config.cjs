const { join } = require('node:path')
const { getDefaultConfig } = require('expo/metro-config')
const { codeFiles } = require('./scripts/codeFiles.cjs')

const config = getDefaultConfig(__dirname)
// Some compiled files name the folder they lie in, while all clones on a machine share one cache.
config.cacheVersion = __dirname

const app = join(__dirname, 'index.ts')
const own = {
  english: join(__dirname, 'src/i18n/tables/english.ts'),
  headStart: join(__dirname, 'src/app/headStart.ts'),
  importCode: require.resolve('expo/internal/async-require-module'),
}
const { customSerializer, getModulesRunBeforeMainModule } = config.serializer
config.serializer.customSerializer = async (entry, scripts, graph, options) => {
  const built = await customSerializer(entry, scripts, graph, options)
  // `return built` here leaves the cut to the bundler: all works the same, and starts later.
  // Phones have one file, and so have the pages that they bring along.
  const hasFiles = entry === app && graph.transformOptions.platform === 'web' && built.artifacts
  if (!hasFiles) return built
  const others = built.artifacts.filter(({ type }) => type !== 'js')
  const runFirst = getModulesRunBeforeMainModule(entry)
  const code = codeFiles(entry, own, scripts, graph, options, runFirst)
  return { ...built, artifacts: [...code, ...others] }
}

module.exports = config
