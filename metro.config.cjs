const { join } = require('node:path')
const { getDefaultConfig } = require('expo/metro-config')
const { codeFiles } = require('./scripts/codeFiles.cjs')

const config = getDefaultConfig(__dirname)
// Some compiled files name the folder they lie in, while all clones on a machine share one cache.
config.cacheVersion = __dirname

const english = join(__dirname, 'src/i18n/tables/english.ts')
const importCode = join(__dirname, 'src/platform/importCode.web.js')
config.resolver.resolveRequest = (context, name, platform) =>
  platform === 'web' && !context.dev && name === 'expo/internal/async-require-module'
    ? { type: 'sourceFile', filePath: importCode }
    : context.resolveRequest(context, name, platform)

const { customSerializer, getModulesRunBeforeMainModule } = config.serializer
config.serializer.customSerializer = async (entry, scripts, graph, options) => {
  const built = await customSerializer(entry, scripts, graph, options)
  if (graph.transformOptions.platform !== 'web' || !built.artifacts) return built
  const others = built.artifacts.filter(({ type }) => type !== 'js')
  const runFirst = getModulesRunBeforeMainModule(entry)
  const code = codeFiles(entry, english, scripts, graph, options, runFirst)
  return { ...built, artifacts: [...code, ...others] }
}

module.exports = config
