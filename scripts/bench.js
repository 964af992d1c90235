// Measures the app's performance, and prints each result beside a reference from the same run.
import { spawnSync } from 'node:child_process'
import * as prepare from './prepare.js'

const { dist, giveUp, root } = prepare
// The benchmarks measure finished builds, so these have to be ready before the first call of
// measure.
await prepare.ready(
  prepare.buildApp,
  prepare.buildBarePage,
  prepare.buildWorkers,
  prepare.buildService,
)
const chromium = prepare.findChromium()

/** Runs a benchmark, which prints its results as JSON in its last line. */
function measure(script) {
  // Blocks until the script has ended, so the benchmarks run one at a time and don't take
  // processor time from each other. Errors go straight to the terminal, while the output is kept
  // for parsing.
  const { status, stdout } = spawnSync(process.execPath, ['--import', 'tsx', script], {
    cwd: root,
    env: { ...process.env, CHROMIUM: chromium, ZELVIAN_DIST: dist },
    stdio: ['ignore', 'pipe', 'inherit'],
    encoding: 'utf8',
  })
  // A script ended by a signal has the status null and counts as failed, too.
  if (status !== 0) giveUp(`${script} failed:\n${stdout}`)
  // Earlier lines may contain anything. Without trim, the line break at the end would make the
  // last line empty.
  return JSON.parse(stdout.trim().split('\n').at(-1))
}

console.log('Measuring…')
const pages = measure('scripts/bench/pages.ts')
const signing = measure('scripts/bench/signing.ts')
const serviceTimes = measure('scripts/bench/service.ts')
const longUse = measure('scripts/bench/longUse.ts')

/**
 * An aim joins the text for the table with the test for a row's figures. This one ignores the
 * reference, which is then printed only for comparison.
 */
const atMost = (ms) => ({ label: `at most ${ms} ms`, isMet: ({ measured }) => measured <= ms })
const atMostTimes = (max) => ({
  label: `at most ${max} times`,
  // With a maximum of 1.15 and a reference of 1,000 ms, 1,100 ms meet the aim and 1,200 ms miss
  // it.
  isMet: ({ measured, reference }) => measured <= max * reference,
})
/** Users don't notice a difference this small. */
const aboutAsFast = {
  label: 'at most 100 ms more',
  // A fixed allowance instead of a factor: beside a reference of 300 ms, up to 400 ms are fine.
  isMet: ({ measured, reference }) => measured <= reference + 100,
}

function table(referenceName, rows) {
  console.log(
    `\n${''.padEnd(36)}${'Zelvian'.padStart(8)}${referenceName.padStart(16)}  ratio   aim`,
  )
  // Each row holds a name, its two times and an aim. A missed aim only adds a word to the line,
  // and the script goes on.
  for (const [name, figures, { label, isMet }] of rows) {
    const { measured, reference } = figures
    const ratio = (measured / reference).toFixed(2).padStart(7)
    // Short times keep one decimal, as rounding would hide much of them: 3.24 becomes "3.2 ms",
    // but 47.6 becomes "48 ms".
    const [ownTime, referenceTime] = [measured, reference].map(
      (time) => `${time.toFixed(time < 10 ? 1 : 0)} ms`,
    )
    const columns = `${name.padEnd(36)}${ownTime.padStart(8)}${referenceTime.padStart(16)}${ratio}`
    console.log(`${columns}   ${label}${isMet(figures) ? '' : ': missed'}`)
  }
}

table('bare libraries', [
  ['Start until "Send" can be tapped', pages.start, atMostTimes(1.15)],
  ['… with the processor of a phone', pages.slowProcessor, atMostTimes(1.15)],
  ['… first visit, slow network, phone', pages.slowFirst, atMost(6000)],
  ['Threshold signature', signing, atMostTimes(1.2)],
  ...pages.lists.map(({ name, frame }) => [`5,000 ${name}, longest frame`, frame, atMost(50)]),
])
table('best case', [
  ['Signed-in start, service hangs', pages.signedIn, aboutAsFast],
  ['First opening of a screen, phone', pages.opening, aboutAsFast],
])

console.log('\nAn account with 500 chats, 60 holdings and 5,000 transactions:')
table(
  'a new account',
  serviceTimes.map((figures) => [`Service: ${figures.name}`, figures, atMost(20)]),
)

/**
 * Both CPU times are compared with the start of the bare page on the same machine, so the limit
 * grows on a slow one: a start of 400 ms allows 48 ms.
 */
const { message, balance, bareStart } = longUse.cpuMs
// 0.12 times is about 50 ms on a machine of average speed.
table('bare page start', [
  ['CPU time for a message, phone', { measured: message, reference: bareStart }, atMostTimes(0.12)],
  ['CPU time for a balance, phone', { measured: balance, reference: bareStart }, atMostTimes(0.12)],
])

console.log(`\n${''.padEnd(36)}${'Zelvian'.padStart(8)}   aim`)
// These figures have a fixed maximum and no reference, so they don't fit the table above. Bytes
// are divided by 1,000 to match the unit.
for (const [name, measured, max, unit] of [
  ['Fingerprint to "sent", slow network', longUse.payment, 3000, 'ms'],
  ['… network traffic', longUse.paymentBytes / 1000, 200, 'kB'],
  ['Signed-in start, API responses', longUse.startBytes / 1000, 60, 'kB'],
  ['Renders on hidden tabs, per event', longUse.hiddenRenders, 5, ''],
  ['Requests in the background', longUse.hiddenRequests, 0, ''],
  ['Approvals: requests to nodes', longUse.approvals.onOpen, 6, ''],
  ['… after leaving the screen', longUse.approvals.afterLeaving, 0, ''],
  ['Renders for a digit of an amount', longUse.renders.digit, 72, ''],
  ['Renders for a message in its chat', longUse.renders.message, 150, ''],
  ['Renders for switching the tab', longUse.renders.tab, 195, ''],
  ['Renders in a second of perpetuals', longUse.renders.perpetuals, 540, ''],
]) {
  const text = `${Math.round(measured)} ${unit}`.trim().padStart(8)
  const goal = `at most ${max} ${unit}`.trim()
  // Compares the exact value, not the rounded one: 200.4 kB is printed as 200 kB and still misses
  // an aim of 200.
  console.log(`${name.padEnd(36)}${text}   ${goal}${measured <= max ? '' : ': missed'}`)
}
