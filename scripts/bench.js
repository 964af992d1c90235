// Prints how fast the app is, each figure beside a reference that is measured in the same run.
import { spawnSync } from 'node:child_process'
import * as prepare from './prepare.js'

const { dist, giveUp, root } = prepare
await prepare.ready(
  prepare.buildApp,
  prepare.buildBarePage,
  prepare.buildWorkers,
  prepare.buildService,
)
const chromium = prepare.findChromium()

/** Runs a measurement, which says its figures in its last line. */
function measure(script) {
  const { status, stdout } = spawnSync(process.execPath, ['--import', 'tsx', script], {
    cwd: root,
    env: { ...process.env, CHROMIUM: chromium, ZELVIAN_DIST: dist },
    stdio: ['ignore', 'pipe', 'inherit'],
    encoding: 'utf8',
  })
  if (status !== 0) giveUp(`${script} failed:\n${stdout}`)
  return JSON.parse(stdout.trim().split('\n').at(-1))
}

console.log('Measuring…')
const pages = measure('scripts/bench/pages.ts')
const signing = measure('scripts/bench/signing.ts')
const served = measure('scripts/bench/service.ts')
const longUse = measure('scripts/bench/longUse.ts')

const atMost = (ms) => ({ words: `at most ${ms} ms`, isMet: ({ measured }) => measured <= ms })
const times = (most) => ({
  words: `at most ${most} times`,
  isMet: ({ measured, reference }) => measured <= most * reference,
})
/** Nobody notices so little. */
const soonAfter = {
  words: 'at most 100 ms more',
  isMet: ({ measured, reference }) => measured <= reference + 100,
}

function table(against, rows) {
  console.log(`\n${''.padEnd(36)}${'Zelvian'.padStart(8)}${against.padStart(16)}  ratio   aim`)
  for (const [name, figures, { words, isMet }] of rows) {
    const { measured, reference } = figures
    const ratio = (measured / reference).toFixed(2).padStart(7)
    const [own, other] = [measured, reference].map(
      (time) => `${time.toFixed(time < 10 ? 1 : 0)} ms`,
    )
    const columns = `${name.padEnd(36)}${own.padStart(8)}${other.padStart(16)}${ratio}`
    console.log(`${columns}   ${words}${isMet(figures) ? '' : ': missed'}`)
  }
}

table('bare libraries', [
  ['Start, until "Send" can be tapped', pages.start, times(1.15)],
  ['… with the processor of a phone', pages.slowProcessor, times(1.15)],
  ['… first visit, slow line, phone', pages.slowFirst, atMost(6000)],
  ['Threshold signature', signing, times(1.2)],
  ...pages.lists.map(({ name, frame }) => [`5,000 ${name}, longest frame`, frame, atMost(50)]),
])
table('at best', [
  ['Signed-in start, service hangs', pages.signedIn, soonAfter],
  ['First opening of a screen, phone', pages.opening, soonAfter],
])

console.log('\nAn account with 500 chats, 60 holdings and 5,000 transactions:')
table(
  'a new account',
  served.map((figures) => [`Service: ${figures.name}`, figures, atMost(20)]),
)

console.log(`\n${''.padEnd(36)}${'Zelvian'.padStart(8)}   aim`)
for (const [name, measured, most, unit] of [
  ['Fingerprint to "sent", weak line', longUse.payment, 3000, 'ms'],
  ['… bytes moved meanwhile', longUse.paymentBytes / 1000, 200, 'kB'],
  ['Signed-in start, answers', longUse.startBytes / 1000, 60, 'kB'],
  ['Drawn on hidden tabs, per news', longUse.drawnHidden, 5, ''],
  ['Work for a message, phone', longUse.work.message, 50, 'ms'],
  ['Work for a balance, phone', longUse.work.balance, 50, 'ms'],
  ['Requests of a hidden app', longUse.hiddenRequests, 0, ''],
  ['Approvals: questions to nodes', longUse.approvals.asked, 6, ''],
  ['… once the screen was left', longUse.approvals.askedLater, 0, ''],
  ['Drawn for a digit of an amount', longUse.drawn.digit, 72, ''],
  ['Drawn for a message in its chat', longUse.drawn.message, 150, ''],
  ['Drawn for a change of tab', longUse.drawn.tab, 195, ''],
  ['Drawn in a second of perpetuals', longUse.drawn.perpetuals, 540, ''],
]) {
  const figure = `${Math.round(measured)} ${unit}`.trim().padStart(8)
  const aim = `at most ${most} ${unit}`.trim()
  console.log(`${name.padEnd(36)}${figure}   ${aim}${measured <= most ? '' : ': missed'}`)
}
