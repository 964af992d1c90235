// Runs all checks. CI runs the same ones.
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

/**
 * Returns `ok` unchanged, so that `check` can pass the result on to its caller, as `isBuilt` needs
 * it.
 */
function addResult(name, ok) {
  if (ok) passed += 1
  else {
    failed += 1
    failures.push(name)
  }
  return ok
}

async function check(name, action) {
  console.log(`\n== ${name}`)
  return addResult(name, await action())
}

/** Runs vitest projects and adds their tests to the total. */
async function runTests(name, ...projects) {
  console.log(`\n== ${name}`)
  // A new folder for each run keeps an older report from being counted when vitest ends before it
  // writes one.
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
    // A run with 40 passed tests and one file that didn't load adds 40 passed and 1 failed.
    // Without a failed suite, a failed run still adds 1, so that the exit code can't be 0.
    failed += numFailedTests
    // A file that fails to load has no failed tests.
    if (!ok && numFailedTests === 0) failed += Math.max(1, numFailedTestSuites)
    if (!ok) failures.push(name)
  } catch {
    // Without a readable report, the whole run counts as one result, and as failed even if `ok` is
    // true.
    addResult(name, false)
  }
  rmSync(folder, { recursive: true, force: true })
}

// Builds during the checks that don't need the bundles.
const workers = buildWorkers()
/**
 * Not awaited here, so the builds overlap with the checks below. The phones wait for the workers,
 * while the service and the app start at once.
 */
const bundles = Promise.all([workers, buildService(), buildApp(), workers.then(buildPhones)])

await check('lint and format', () => run('@biomejs/biome/bin/biome', ['check', '.']))
await Promise.all([
  check('types', () => run('typescript/bin/tsc', ['-p', '.'])),
  check('texts', () => run('tsx/dist/cli.mjs', ['scripts/checkTexts.ts'])),
  runTests('rules', 'rules'),
])
/**
 * A single build that yields false fails the check, and the browser tests are skipped.
 */
const isBuilt = await check('bundles', async () => !(await bundles).includes(false))
if (isBuilt) await runTests('journeys', 'journeys', 'phones')
else console.log('\nBuild failed, skipping the browser tests.')

if (failures.length > 0) console.log(`\nFailed: ${failures.join(', ')}`)
console.log(`\n${passed} passed, ${failed} failed`)
process.exitCode = failed > 0 ? 1 : 0
