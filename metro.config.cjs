const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)
// Some compiled files name the folder they lie in, while all clones on a machine share one cache.
config.cacheVersion = __dirname

module.exports = config
