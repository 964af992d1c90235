import { type ChildProcess, spawn } from 'node:child_process'
import { cpSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import {
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  chromium,
  type Locator,
  type Page,
} from 'playwright-core'
import { wait } from '../src/platform/durations'
import { enforceApiContract } from './apiContract'

const root = fileURLToPath(new URL('..', import.meta.url))

export function freePort(): Promise<number> {
  return new Promise((resolve) => {
    const probe = createServer()
    probe.listen(0, '127.0.0.1', () => {
      const address = probe.address()
      probe.close(() => resolve(typeof address === 'object' && address ? address.port : 0))
    })
  })
}

export type Transfer = { network?: string; token?: string; to: string; amount: string }

type PhoneOptions = {
  width?: number
  height?: number
  language?: string
  contractOnly?: boolean
  /** Content of the browser's storage, which can be copied between phones: see `useKnownKey`. */
  storage?: BrowserContextOptions['storageState']
}

function accountsFolder(): string {
  const { JOURNEY_ACCOUNTS } = process.env
  if (!JOURNEY_ACCOUNTS) throw new Error('Expected the accounts of createAccounts.ts')
  return JOURNEY_ACCOUNTS
}

/** Test files in the same process share a browser, which closes with the process. */
const isBrowserShared = Boolean(process.env.VITEST)
let lastBrowser: Browser | undefined

async function openBrowser(): Promise<Browser> {
  if (lastBrowser?.isConnected()) return lastBrowser
  lastBrowser = await chromium.launch({
    executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
    args: ['--disable-quic', '--disable-background-networking', '--disable-sync'],
  })
  return lastBrowser
}

/** Returns the texts of all open pages, which often explain why a test failed. */
export async function readScreens(): Promise<string> {
  const pages = lastBrowser?.contexts().flatMap((context) => context.pages()) ?? []
  const screens = pages.map(async (page) => {
    const text = await page.innerText('body', { timeout: 2000 }).catch(String)
    return `${page.url()}:\n${text.replace(/\n+/g, ' | ')}`
  })
  return (await Promise.all(screens)).join('\n')
}

/** Matches sheets that are sliding in, but not those sliding out. */
const RISING_SHEET =
  '[aria-modal] [style*="translateY("]:not([style*="translateY(0px)"]):not([inert] *)'

/** A local service with an empty database, and a browser for several simulated phones. */
export class World {
  private service?: ChildProcess
  private browser?: Browser
  private port = 0
  readonly data = mkdtempSync(join(tmpdir(), 'zelvian-journey-'))

  get origin() {
    return `http://localhost:${this.port}`
  }

  async open() {
    this.port = await freePort()
    ;[this.browser] = await Promise.all([openBrowser(), this.startService()])
  }

  /** Like `open`, but the service already has the accounts of Ann and Bob, for `phoneOf`. */
  async openWithAccounts() {
    cpSync(join(accountsFolder(), 'service'), this.data, { recursive: true })
    await this.open()
  }

  get chromium(): Browser {
    if (!this.browser) throw new Error('Call open() first')
    return this.browser
  }

  async startService() {
    this.service = spawn(process.execPath, ['dist/service/main.js'], {
      cwd: root,
      env: { ...process.env, PORT: String(this.port), ZELVIAN_DATA: this.data },
      stdio: ['ignore', 'ignore', 'inherit'],
    })
    const deadline = Date.now() + 60_000
    while (Date.now() < deadline) {
      if (this.service.exitCode !== null)
        throw new Error('The local service stopped during its start')
      const response = await fetch(`${this.origin}/health`).catch(() => null)
      if (response?.ok) return
      await wait(50)
    }
    throw new Error('The local service did not start in time')
  }

  async stopService() {
    const { service } = this
    if (!service || service.exitCode !== null) return
    const ended = new Promise((resolve) => service.once('exit', resolve))
    service.kill('SIGTERM')
    await ended
  }

  /**
   * Opens a phone with its own storage, keys and session. The language defaults to English. With
   * `contractOnly`, the service is limited to the API contract: see apiContract.ts.
   */
  async phone(options: PhoneOptions = {}): Promise<Phone> {
    if (!this.browser) throw new Error('Call open() first')
    const context = await this.browser.newContext({
      viewport: { width: options.width ?? 390, height: options.height ?? 844 },
      hasTouch: true,
      isMobile: true,
      deviceScaleFactor: 2,
      permissions: ['clipboard-read', 'clipboard-write'],
      storageState: options.storage,
    })
    const { language } = options
    if (language) {
      await context.addInitScript((lang) => localStorage.setItem('vx_lang_mode', lang), language)
    }
    if (options.storage) await context.addInitScript(useKnownKey)
    if (options.contractOnly) await enforceApiContract(context)
    const page = await context.newPage()
    // Wait until sheets stand still: on a busy machine, taps would miss.
    await page.addLocatorHandler(page.locator(RISING_SHEET), async () => {})
    return new Phone(this, context, page)
  }

  /** Opens the app on the phone of Ann or Bob, who signed up in createAccounts.ts. */
  async phoneOf(name: 'ann' | 'bob', options: PhoneOptions = {}): Promise<Phone> {
    const storage = readFileSync(join(accountsFolder(), `${name}.json`), 'utf8')
    const phone = await this.phone({
      ...options,
      storage: JSON.parse(storage.replaceAll('ORIGIN', this.origin)),
    })
    await phone.open()
    return phone
  }

  async dev(path: string, body: unknown) {
    const response = await fetch(`${this.origin}/dev/${path}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(body),
    })
    if (!response.ok) throw new Error(`/dev/${path}: ${response.status} ${await response.text()}`)
  }

  /** Removes the faults planned with `dev('fault', …)`, and releases the requests that they hold. */
  async endFaults() {
    await fetch(`${this.origin}/dev/fault`, { method: 'DELETE' })
  }

  /** Continues the requests held by a fault with `hold`. Other faults stay. */
  async release() {
    await this.dev('release', {})
  }

  async codeFor(email: string): Promise<string> {
    for (let attempt = 0; attempt < 50; attempt += 1) {
      const response = await fetch(`${this.origin}/dev/mail?to=${encodeURIComponent(email)}`)
      const [newest] = (await response.json()) as { code: string }[]
      if (newest) return newest.code
      await wait(100)
    }
    throw new Error(`Expected an e-mail to ${email}`)
  }

  async close() {
    if (!isBrowserShared) await this.browser?.close()
    else await Promise.all(this.browser?.contexts().map((context) => context.close()) ?? [])
    await this.stopService()
    rmSync(this.data, { recursive: true, force: true })
  }
}

export class Phone {
  /** Errors logged by the page. Must be empty at the end of each test. */
  readonly errors: string[] = []

  constructor(
    readonly world: World,
    readonly context: BrowserContext,
    readonly page: Page,
  ) {
    page.on('pageerror', (error) => this.errors.push(error.message))
    page.on('console', (message) => {
      // Online services lack this request, and the app works without it.
      const isExpected = message.location().url.endsWith('/v1/consumer/money')
      if (message.type() === 'error' && !isExpected) this.errors.push(message.text())
    })
  }

  async open(path = '/') {
    await this.page.goto(this.world.origin + path)
  }

  /** Taps the topmost element that shows exactly this text. */
  async tap(text: string) {
    await this.page.getByText(text, { exact: true }).filter({ visible: true }).last().click()
  }

  button(label: string | RegExp) {
    return this.page
      .getByRole('button', { name: label, exact: true })
      .and(this.page.locator(':not([inert] *)')) // not on a sheet that is sliding out
      .filter({ visible: true })
  }

  /** Taps twice before the next render, like an impatient user on a slow phone. */
  async doubleTap(label: string | RegExp) {
    const button = this.button(label).last()
    await button.click({ trial: true })
    await button.evaluate((element: HTMLElement) => {
      element.click()
      element.click()
    })
  }

  get(testId: string) {
    return this.page.getByTestId(testId).filter({ visible: true }).last()
  }

  /** Confirms the fake biometric prompt. */
  async confirmDevice() {
    await this.get('device-auth-confirm').click()
  }

  /** Requests a sign-in code by e-mail and enters it. */
  async enterEmailCode(email: string, signIn = this.get('home-sign-up')) {
    await signIn.click()
    await this.get('proof-email').fill(email)
    await this.proveEmail(email)
  }

  /** Sends a code to the entered address and enters it. The last digit submits the form. */
  async proveEmail(email: string) {
    await this.get('proof-send').click()
    await this.enterCode(email)
  }

  async enterCode(email: string) {
    const field = this.get('proof-code')
    await field.waitFor() // until then, the newest e-mail can be an older one
    await field.fill(await this.world.codeFor(email))
  }

  /** Creates an account and its first wallet, starting at `signIn`. Returns the recovery code. */
  async signUp(email: string, signIn?: Locator): Promise<string> {
    if (!signIn) await this.open()
    await this.enterEmailCode(email, signIn)
    const code = await this.get('recovery-code').textContent({ timeout: 60_000 })
    const done = this.page.getByTestId('recovery-done')
    // A tap is lost if it happens while the dialog is opening.
    for (let tap = 0; tap < 5 && (await done.count()) > 0; tap += 1) {
      await done.click()
      await done.waitFor({ state: 'detached', timeout: 1000 }).catch(() => {})
    }
    return (code ?? '').replace('\n', '-') // The dialog shows the code in two lines.
  }

  /** Waits until all sheets have closed. */
  async sheetsClosed() {
    await this.page.locator('[aria-modal="true"]').waitFor({ state: 'detached' })
  }

  /** Selects an option in a row of the send or receive screen. */
  private async choose(row: 'pick-network' | 'pick-token', name: string) {
    if ((await this.get(row).textContent()) === name) return
    await this.get(row).click()
    await this.tap(name)
    await this.get(row).filter({ hasText: name }).waitFor()
    await this.sheetsClosed()
  }

  /** Returns the wallet's address as shown on the receive screen, which stays open. */
  async addressOn(network: string): Promise<string> {
    if (!(await this.get('receive-address').isVisible())) await this.get('home-receive').click()
    await this.get('receive-address').waitFor()
    await this.choose('pick-network', network)
    return (await this.get('receive-address').textContent()) ?? ''
  }

  /** Fills in the send screen. */
  async fillTransfer({ network, token, to, amount }: Transfer) {
    if (network) await this.choose('pick-network', network)
    if (token) await this.choose('pick-token', token)
    await this.get('send-to').fill(to)
    await this.get('send-amount').fill(amount)
  }

  async sees(text: string | RegExp, timeout = 20_000) {
    await this.page
      .getByText(text)
      .filter({ visible: true })
      .first()
      .waitFor({ state: 'visible', timeout })
  }

  /** Moves the app to the background. */
  async toBackground() {
    await this.page.evaluate(setVisibility, 'hidden' as const)
  }

  /** Returns the app to the foreground. `afterMs` moves the phone's clock forward. */
  async toForeground(afterMs = 0) {
    await this.page.evaluate((ms) => {
      const { now } = Date
      Date.now = () => now() + ms
    }, afterMs)
    await this.page.evaluate(setVisibility, 'visible' as const)
  }

  /** Pulls the visible list down to refresh it. */
  async pullToRefresh() {
    const devtools = await this.context.newCDPSession(this.page)
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
      devtools.send('Input.dispatchTouchEvent', {
        type,
        touchPoints: y === undefined ? [] : [{ x: 200, y }],
      })
    await touch('touchStart', 300)
    for (let y = 320; y <= 560; y += 20) await touch('touchMove', y)
    await touch('touchEnd')
  }

  /** Whether one element covers the centre of another. */
  async covers(cover: string, under: string): Promise<boolean> {
    const { x, y, width, height } = (await this.get(under).boundingBox()) ?? {
      x: 0,
      y: 0,
      width: 0,
      height: 0,
    }
    const centre = { cover, x: x + width / 2, y: y + height / 2 }
    return this.page.evaluate(({ cover, x, y }) => {
      // elementFromPoint() ignores elements that let touches through.
      const style = document.createElement('style')
      style.textContent = '* { pointer-events: auto !important }'
      document.head.append(style)
      const top = document.elementFromPoint(x, y)
      style.remove()
      return top?.closest(`[data-testid="${cover}"]`) != null
    }, centre)
  }

  async screenshot(path: string) {
    await this.page.screenshot({ path })
  }
}

/**
 * Runs in the page. Encrypts the stored secrets with a known key, because the real one can't be copied to another
 * phone.
 */
function useKnownKey() {
  const { subtle } = crypto
  if (!subtle) return // on sites without HTTPS
  const generateKey = subtle.generateKey.bind(subtle) as (...options: unknown[]) => Promise<unknown>
  const generate = (algorithm: Algorithm, isExtractable: boolean, usages: KeyUsage[]) =>
    algorithm.name === 'AES-GCM'
      ? subtle.importKey('raw', new Uint8Array(32), algorithm, isExtractable, usages)
      : generateKey(algorithm, isExtractable, usages)
  Object.assign(subtle, { generateKey: generate })
}

/** Runs in the page: fakes the page's visibility. */
function setVisibility(state: 'visible' | 'hidden') {
  Object.defineProperty(document, 'visibilityState', { configurable: true, get: () => state })
  document.dispatchEvent(new Event('visibilitychange'))
}
