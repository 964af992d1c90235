// Installs packages and builds. Runs before any package is installed, so it only uses Node.js.
import { execFile, spawn, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import {
  cpSync,
  existsSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { basename, delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { promisify } from 'node:util'
import { brotliCompress, constants } from 'node:zlib'

export const root = fileURLToPath(new URL('..', import.meta.url))
/** Phone builds import the key pages from here, see src/platform/WorkerView.native.tsx. */
export const dist = join(root, 'dist')

/** Exits with a message that says what to do. */
export function giveUp(message) {
  console.error(message)
  process.exit(1)
}

export function needNode20() {
  const major = Number(process.versions.node.split('.')[0])
  if (major < 20) giveUp(`Zelvian needs Node.js 20 or newer; this is ${process.versions.node}.`)
}

/** Runs a program of an installed package. Returns whether it succeeded. */
export function run(command, args, env = {}) {
  return new Promise((resolve) => {
    const child = spawn(process.execPath, [join(root, 'node_modules', command), ...args], {
      cwd: root,
      env: { ...process.env, EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', ...env },
      stdio: ['ignore', 'inherit', 'inherit'],
    })
    child.on('exit', (code) => resolve(code === 0))
  })
}

/** Like `run`, but prints the output only if the program fails, because several run at once. */
function runQuietly(command, args) {
  return new Promise((resolve) => {
    // Otherwise metro.config.cjs would build the key pages again.
    const env = { ...process.env, EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', KEY_PAGES: 'built' }
    const program = [join(root, 'node_modules', command), ...args]
    execFile(process.execPath, program, { cwd: root, env }, (error, output, errors) => {
      if (error) console.error(output + errors)
      resolve(!error)
    })
  })
}

/** Installs the packages if they are missing or the lock file has changed. */
export function install() {
  const lock = readFileSync(join(root, 'package-lock.json'))
  const lockHash = createHash('sha256').update(lock).digest('hex')
  const marker = join(root, 'node_modules', '.installed')
  if (existsSync(marker) && readFileSync(marker, 'utf8') === lockHash) return
  console.log('Installing packages…')
  const npm = process.env.npm_execpath
  const args = ['install', '--no-audit', '--no-fund', '--loglevel=error']
  const { status } = npm
    ? spawnSync(process.execPath, [npm, ...args], { cwd: root, stdio: 'inherit' })
    : spawnSync('npm', args, { cwd: root, stdio: 'inherit', shell: process.platform === 'win32' })
  if (status !== 0) giveUp('Could not install the packages, see the errors above.')
  writeFileSync(marker, lockHash)
}

function hashOf(paths) {
  const settings = Object.entries(process.env).filter(([name]) =>
    /^(EXPO_PUBLIC|VITE)_(?!SETTINGS)/.test(name),
  )
  const hash = createHash('sha256').update(JSON.stringify(settings.sort()))
  const add = (path) => {
    const full = join(root, path)
    const entries = readdirSync(full, { withFileTypes: true })
    for (const entry of entries.sort((a, b) => (a.name < b.name ? -1 : 1))) {
      const child = `${path}/${entry.name}`
      if (entry.isDirectory()) add(child)
      else if (!/\.(test|journey)\.tsx?$/.test(child)) addFile(child)
    }
  }
  const addFile = (path) => hash.update(path).update(readFileSync(join(root, path)))
  for (const path of paths) {
    if (!existsSync(join(root, path))) continue
    if (/\.[a-z]+$/.test(path)) addFile(path)
    else add(path)
  }
  return hash.digest('hex')
}

/**
 * Adds the files of the last build to a new one: browser tabs that are still open load them later. The
 * names of changed files differ, because they contain a hash.
 */
export function keepLastBuild(last, next) {
  const list = (folder) => join(folder, '.kept')
  const older = existsSync(list(last)) ? JSON.parse(readFileSync(list(last), 'utf8')) : []
  const files = existsSync(last) ? readdirSync(last, { recursive: true }) : []
  const kept = files.filter(
    (file) =>
      !older.includes(file) && !existsSync(join(next, file)) && statSync(join(last, file)).isFile(),
  )
  for (const file of kept) cpSync(join(last, file), join(next, file))
  writeFileSync(list(next), JSON.stringify(kept))
}

/** Builds into a temporary folder and then renames it, so that incomplete builds are never served. */
async function buildPart(name, inputs, make, isServed = false) {
  const target = join(dist, name)
  const stamp = join(target, '.stamp')
  const inputHash = hashOf(inputs)
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === inputHash) return true
  const temporary = `${target}.${process.pid}`
  console.log(`Building ${name}…`)
  const built = await make(temporary)
  if (built) {
    writeFileSync(join(temporary, '.stamp'), inputHash)
    if (isServed) keepLastBuild(target, temporary)
    rmSync(target, { recursive: true, force: true })
    renameSync(temporary, target)
  }
  rmSync(temporary, { recursive: true, force: true })
  return built
}

const compressed = promisify(brotliCompress)

/** Adds a Brotli version of each compressible file, which the service sends instead. */
async function compress(folder) {
  const page = join(folder, 'index.html')
  const first = existsSync(page) ? readFileSync(page, 'utf8') : ''
  const files = readdirSync(folder, { recursive: true }).filter((name) =>
    /\.(js|css|ttf|wasm)$/.test(name),
  )
  const write = async (name) => {
    const path = join(folder, name)
    // The best compression is slow, so only files that the page needs at startup get it.
    const quality = first.includes(basename(name)) ? constants.BROTLI_MAX_QUALITY : 6
    const params = { [constants.BROTLI_PARAM_QUALITY]: quality }
    writeFileSync(`${path}.br`, await compressed(readFileSync(path), { params }))
  }
  await Promise.all(files.map(write))
  return true
}

const appInputs = [
  'src',
  'assets',
  'public',
  'index.ts',
  'app.json',
  'app.config.js',
  'metro.config.cjs',
  'scripts/codeSplitting.cjs',
  'scripts/settings.ts',
  'scripts/prepare.js',
  'package-lock.json',
]

/** Builds a browser page from a project's folder. */
const exportPage = (project) => async (folder) =>
  (await runQuietly('expo/bin/cli', [
    'export',
    ...['-p', 'web'],
    ...['--output-dir', folder],
    project,
  ])) && compress(folder)

export const buildApp = () => buildPart('web', appInputs, exportPage('.'), true)

/** The reference page for `npm run bench`. */
export const buildBarePage = () =>
  buildPart(
    'bare',
    ['scripts/bench/bare/index.tsx', 'scripts/prepare.js', 'package-lock.json'],
    exportPage('scripts/bench/bare'),
  )

const runVite = (config, folder) =>
  runQuietly('vite/bin/vite.js', [
    'build',
    ...['--config', config],
    ...['--outDir', folder],
    '--emptyOutDir',
    '--logLevel=warn',
    '--bypass-lock', // Simultaneous builds have different folders.
  ])

export const buildService = () =>
  buildPart('service', ['service', 'workers', 'src', 'package-lock.json'], (folder) =>
    runVite('service/vite.config.ts', folder),
  )

/** The key pages take types, data and pure functions from these folders of the app. */
const workerInputs = ['workers', 'src/chains', 'src/format', 'src/platform', 'package-lock.json']

const buildServedWorkers = () =>
  buildPart(
    'workers',
    workerInputs,
    async (folder) => (await runVite('workers/vite.config.ts', folder)) && compress(folder),
    true,
  )

export const buildPhoneWorkers = () =>
  buildPart('phoneWorkers', workerInputs, (folder) =>
    runQuietly('tsx/dist/cli.mjs', ['workers/buildPhonePages.ts', folder]),
  )

/** Builds the key pages for the service and for phone builds. */
export async function buildWorkers() {
  const built = await Promise.all([buildServedWorkers(), buildPhoneWorkers()])
  return !built.includes(false)
}

/**
 * Builds the bundles for Android and iOS, which the phone tests run. They include the key pages, which
 * have to be built before.
 */
export const buildPhones = () =>
  buildPart('phones', [...appInputs, ...workerInputs], (folder) =>
    runQuietly('expo/bin/cli', [
      'export',
      ...['-p', 'android', '-p', 'ios'],
      ...['--no-bytecode', '--no-minify'],
      ...['--output-dir', folder],
    ]),
  )

const headlessShell = 'chromium-headless-shell'
// The full browsers also render their toolbars, which takes about 50% more processor time.
const browserNames = [
  headlessShell,
  ...['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'],
]

function onPath(names) {
  const folders = (process.env.PATH ?? '').split(delimiter)
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find(existsSync)
}

function aptInstall(...packages) {
  const args = ['install', '-y', '-qq', '--no-install-recommends', ...packages]
  return spawnSync('apt-get', args, { stdio: ['ignore', 'ignore', 'inherit'] }).status === 0
}

/** Returns the path of CHROMIUM or of an installed browser. Installs one if this is Debian and root. */
export function findChromium() {
  const found = process.env.CHROMIUM || onPath(browserNames)
  if (found) return found
  if (process.getuid?.() === 0 && onPath(['apt-get'])) {
    console.log('Installing Chromium…')
    spawnSync('apt-get', ['update', '-qq'], { stdio: ['ignore', 'ignore', 'inherit'] })
    // Not every release of Debian and Ubuntu has the headless shell.
    if (!aptInstall(headlessShell, 'fonts-noto-cjk')) aptInstall('chromium', 'fonts-noto-cjk')
    const installed = onPath(browserNames)
    if (installed) return installed
  }
  return giveUp('The browser tests need Chromium: install it, or set CHROMIUM to its path.')
}

/** Installs packages and builds the given parts. Exits if that fails. */
export async function ready(...parts) {
  needNode20()
  install()
  const built = await Promise.all(parts.map((build) => build()))
  if (built.includes(false)) giveUp('The build failed, see the errors above.')
}
