import { availableParallelism } from 'node:os'
import { defineConfig } from 'vitest/config'
import { BaseSequencer, type TestSpecification } from 'vitest/node'

// Code that also runs on phones is tested with its browser twins.
const resolve = {
  alias: [
    { find: 'react-native', replacement: 'react-native-web' },
    // Its main file is for phones.
    { find: /^(react-native-safe-area-context)$/, replacement: '$1/lib/module/index.js' },
  ],
  extensions: ['.web.tsx', '.web.ts', '.web.js', '.tsx', '.ts', '.mjs', '.js', '.json'],
}
const define = { __DEV__: 'false' }

const journeys = {
  globalSetup: 'scripts/beforeJourneys.js',
  isolate: false,
  testTimeout: 180_000,
  hookTimeout: 120_000,
  expect: { poll: { timeout: 15_000, interval: 200 } },
  // Each has a service and a browser beside it. More workers slow each other down.
  maxWorkers: Math.max(3, Math.ceil(availableParallelism() / 2)),
}

/** These files take longest, so they start first. */
const LONG = /(phones\/\w+|send|dappBrowser)\.journey/

class LongFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const isLong = ({ moduleId }: TestSpecification) => LONG.test(moduleId)
    const sorted = await super.sort(files)
    return sorted.sort((a, b) => Number(isLong(b)) - Number(isLong(a)))
  }
}

export default defineConfig({
  test: {
    sequence: { sequencer: LongFirst },
    projects: [
      {
        resolve,
        define,
        test: {
          name: 'rules',
          include: ['{src,workers,service,scripts}/**/*.test.{ts,tsx}'],
          testTimeout: 120_000,
          hookTimeout: 120_000, // Some start real chains.
          isolate: false,
          setupFiles: './scripts/testSetup.ts',
          server: { deps: { inline: [/react-native/, /expo/, /@react-navigation/] } },
        },
      },
      {
        test: {
          ...journeys,
          name: 'journeys',
          include: ['journeys/*.journey.ts'],
          setupFiles: './journeys/printScreens.ts',
        },
      },
      { test: { ...journeys, name: 'phones', include: ['journeys/phones/*.journey.ts'] } },
    ],
  },
})
