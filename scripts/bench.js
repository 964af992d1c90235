// Prints how fast the app is, each figure beside a reference that is measured in the same run.
import { spawnSync } from 'node:child_process'
import { rmSync } from 'node:fs'
import { join } from 'node:path'
import {
  buildApp,
  buildService,
  buildWorkers,
  compress,
  dist,
  findChromium,
  giveUp,
  install,
  needNode20,
  root,
} from './prepare.js'

needNode20()
install()
const chromium = findChromium()

/** Runs a program and answers what its last line says. */
function run(folder, args) {
  const { status, stdout } = spawnSync(process.execPath, args, {
    cwd: folder,
    env: {
      ...process.env,
      CHROMIUM: chromium,
      ZELVIAN_DIST: dist,
      EXPO_OFFLINE: '1',
      EXPO_NO_TELEMETRY: '1',
    },
    stdio: ['ignore', 'pipe', 'inherit'],
    encoding: 'utf8',
  })
  if (status !== 0) giveUp(`${args.join(' ')} failed:\n${stdout}`)
  return stdout.trim().split('\n').at(-1)
}

const built = await Promise.all([buildApp(), buildWorkers(), buildService()])
if (built.includes(false)) giveUp('The build failed; the lines above tell why.')
const bare = join(dist, 'bare')
rmSync(bare, { recursive: true, force: true })
const expo = join(root, 'node_modules', 'expo', 'bin', 'cli')
run(join(root, 'scripts', 'bench', 'bare'), [expo, 'export', '-p', 'web', '--output-dir', bare])
await compress(bare)

console.log('Measuring…')
const tsx = (script, ...args) => JSON.parse(run(root, ['--import', 'tsx', script, ...args]))
const pages = tsx('scripts/bench/pages.ts')
const signing = tsx('scripts/bench/signing.ts')

const row = (name, { measured, reference }, aim) => {
  const figures = [measured, reference].map((time) => `${Math.round(time)} ms`.padStart(9))
  const ratio = (measured / reference).toFixed(2).padStart(7)
  console.log(`${name.padEnd(34)}${figures.join('')}${ratio}   ${aim}`)
}
console.log(`\n${''.padEnd(34)}  Zelvian     bare  ratio   aim`)
row('Start, until the tabs can be used', pages.start, 'ratio at most 1.3')
row('… with the processor of a phone', pages.slowProcessor, 'ratio at most 1.3')
row('… first visit, slow line, phone', pages.slowFirst, '6 s')
row('Threshold signature', signing, 'ratio at most 1.3')
for (const { name, frame } of pages.lists) {
  row(`5,000 ${name}, longest frame`, frame, 'none over 50 ms')
}

console.log(`\n${''.padEnd(34)}  Zelvian  at best  ratio   aim`)
row('Signed-in start, service hangs', pages.signedIn, 'no later than when it answers')
row('First opening of a screen, phone', pages.opening, 'at best: the second opening')
