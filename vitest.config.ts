import { defineConfig } from 'vitest/config'

// Code that also runs on phones is tested with its browser twins.
const resolve = {
  alias: [
    { find: 'react-native', replacement: 'react-native-web' },
    // Their main files are for phones.
    { find: /^(react-native-(svg|safe-area-context))$/, replacement: '$1/lib/module/index.js' },
  ],
  extensions: ['.web.tsx', '.web.ts', '.web.js', '.tsx', '.ts', '.mjs', '.js', '.json'],
}
const define = { __DEV__: 'false' }

const journeys = {
  globalSetup: 'scripts/beforeJourneys.js',
  testTimeout: 180_000,
  hookTimeout: 120_000,
  expect: { poll: { timeout: 15_000 } },
  maxWorkers: 3,
}

export default defineConfig({
  test: {
    projects: [
      {
        resolve,
        define,
        test: {
          name: 'rules',
          include: ['{src,workers,service,scripts}/**/*.test.{ts,tsx}'],
          testTimeout: 30_000,
          isolate: false,
          setupFiles: 'scripts/freshFile.ts',
          server: { deps: { inline: [/react-native/, /expo/, /@react-navigation/] } },
        },
      },
      { test: { ...journeys, name: 'journeys', include: ['journeys/*.journey.ts'] } },
      { test: { ...journeys, name: 'phones', include: ['journeys/phones/*.journey.ts'] } },
    ],
  },
})
