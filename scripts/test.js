// Everything that must hold before a change lands. CI calls exactly this.
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import {
  buildApp,
  buildPhone,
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

/** Runs one project of vitest and adds its tests to the sum. */
async function tests(project) {
  console.log(`\n== ${project}`)
  const folder = mkdtempSync(join(tmpdir(), 'zelvian-'))
  const report = join(folder, 'report.json')
  const ok = await run(
    'vitest/vitest.mjs',
    [
      'run',
      '--project',
      project,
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
    if (!ok) failures.push(project)
  } catch {
    count(project, false)
  }
  rmSync(folder, { recursive: true, force: true })
}

await check('lint and format', () => run('@biomejs/biome/bin/biome', ['check', '.']))
await check('types', () => run('typescript/bin/tsc', ['-p', '.']))
await check('texts', () => run('tsx/dist/cli.mjs', ['scripts/checkTexts.ts']))
await tests('rules')
const built = [
  await check('bundle for browsers', buildApp),
  await check('key-worker pages', buildWorkers),
]
await check('bundle for Android', () => buildPhone('android'))
await check('bundle for iOS', () => buildPhone('ios'))
if (built.includes(false)) console.log('\nWithout a build there is nothing to journey through.')
else await tests('journeys')

if (failures.length > 0) console.log(`\nFailed: ${failures.join(', ')}`)
console.log(`\n${passed} passed, ${failed} failed`)
process.exitCode = failed > 0 ? 1 : 0
