// Everything that must hold before a change lands. CI calls exactly this.
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import {
  buildApp,
  buildPhones,
  buildService,
  buildWorkers,
  findChromium,
  install,
  needNode20,
  run,
} from './prepare.js'

needNode20()
install()
const chromium = findChromium()

let passed = 0
let failed = 0
const failures = []

function count(name, ok) {
  if (ok) passed += 1
  else {
    failed += 1
    failures.push(name)
  }
  return ok
}

async function check(name, work) {
  console.log(`\n== ${name}`)
  return count(name, await work())
}

/** Runs projects of vitest and adds their tests to the sum. */
async function tests(name, ...projects) {
  console.log(`\n== ${name}`)
  const folder = mkdtempSync(join(tmpdir(), 'zelvian-'))
  const report = join(folder, 'report.json')
  const ok = await run(
    'vitest/vitest.mjs',
    [
      'run',
      ...projects.flatMap((project) => ['--project', project]),
      '--reporter=default',
      '--reporter=json',
      `--outputFile=${report}`,
    ],
    { CHROMIUM: chromium },
  )
  try {
    const { numPassedTests, numFailedTests, numFailedTestSuites } = JSON.parse(
      readFileSync(report, 'utf8'),
    )
    passed += numPassedTests
    failed += numFailedTests
    // A file that cannot even be loaded has no failed test of its own.
    if (!ok && numFailedTests === 0) failed += Math.max(1, numFailedTestSuites)
    if (!ok) failures.push(name)
  } catch {
    count(name, false)
  }
  rmSync(folder, { recursive: true, force: true })
}

// The bundles are built beside all checks that need none.
const workers = buildWorkers()
const bundles = Promise.all([workers, buildService(), buildApp(), workers.then(buildPhones)])

await check('lint and format', () => run('@biomejs/biome/bin/biome', ['check', '.']))
await Promise.all([
  check('types', () => run('typescript/bin/tsc', ['-p', '.'])),
  check('texts', () => run('tsx/dist/cli.mjs', ['scripts/checkTexts.ts'])),
  tests('rules', 'rules'),
])
const isBuilt = await check('bundles', async () => !(await bundles).includes(false))
if (isBuilt) await tests('journeys', 'journeys', 'phones')
else console.log('\nWithout a build there is nothing to journey through.')

if (failures.length > 0) console.log(`\nFailed: ${failures.join(', ')}`)
console.log(`\n${passed} passed, ${failed} failed`)
process.exitCode = failed > 0 ? 1 : 0
