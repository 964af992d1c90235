import { type ChildProcess, spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import {
  type Browser,
  type BrowserContext,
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

/** Journeys that follow each other in one process share a browser, which ends with the process. */
const isShared = Boolean(process.env.VITEST)
let lastBrowser: Browser | undefined

async function openBrowser(): Promise<Browser> {
  if (lastBrowser?.isConnected()) return lastBrowser
  lastBrowser = await chromium.launch({
    executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
    args: ['--disable-quic', '--disable-background-networking', '--disable-sync'],
  })
  return lastBrowser
}

/** A sheet on its way to its place, not one that slides away. */
const RISING_SHEET =
  '[aria-modal] [style*="translateY("]:not([style*="translateY(0px)"]):not([inert] *)'

/** A local service of its own, with empty data, and a browser in which several people can live. */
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

  get chromium(): Browser {
    if (!this.browser) throw new Error('open() first')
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
      if (this.service.exitCode !== null) throw new Error('The local service ended at once.')
      const answer = await fetch(`${this.origin}/health`).catch(() => null)
      if (answer?.ok) return
      await wait(50)
    }
    throw new Error('The local service did not start.')
  }

  async stopService() {
    const { service } = this
    if (!service || service.exitCode !== null) return
    const ended = new Promise((resolve) => service.once('exit', resolve))
    service.kill('SIGTERM')
    await ended
  }

  /**
   * A phone of its own: separate storage, so separate keys and sign-in. English unless told. With
   * `promisesOnly` the service is for it like any other: see apiContract.ts.
   */
  async phone(
    options: { width?: number; height?: number; language?: string; promisesOnly?: boolean } = {},
  ): Promise<Phone> {
    if (!this.browser) throw new Error('open() first')
    const context = await this.browser.newContext({
      viewport: { width: options.width ?? 390, height: options.height ?? 844 },
      hasTouch: true,
      isMobile: true,
      deviceScaleFactor: 2,
      permissions: ['clipboard-read', 'clipboard-write'],
    })
    const { language } = options
    if (language) {
      await context.addInitScript((lang) => localStorage.setItem('vx_lang_mode', lang), language)
    }
    if (options.promisesOnly) await enforceApiContract(context)
    const page = await context.newPage()
    // Nobody taps a sheet before it stands still: on a busy machine the finger would miss.
    await page.addLocatorHandler(page.locator(RISING_SHEET), async () => {})
    return new Phone(this, context, page)
  }

  async dev(path: string, body: unknown) {
    const answer = await fetch(`${this.origin}/dev/${path}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(body),
    })
    if (!answer.ok) throw new Error(`/dev/${path}: ${answer.status} ${await answer.text()}`)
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
      const answer = await fetch(`${this.origin}/dev/mail?to=${encodeURIComponent(email)}`)
      const [newest] = (await answer.json()) as { code: string }[]
      if (newest) return newest.code
      await wait(100)
    }
    throw new Error(`No e-mail for ${email}`)
  }

  async close() {
    if (!isShared) await this.browser?.close()
    else await Promise.all(this.browser?.contexts().map((context) => context.close()) ?? [])
    await this.stopService()
    rmSync(this.data, { recursive: true, force: true })
  }
}

export class Phone {
  /** What the page complained about; a journey ends with this list empty. */
  readonly complaints: string[] = []

  constructor(
    readonly world: World,
    readonly context: BrowserContext,
    readonly page: Page,
  ) {
    page.on('pageerror', (error) => this.complaints.push(error.message))
    page.on('console', (message) => {
      // Browsers complain of what a service does not know; the app gets along.
      const isUnknown = message.location().url.endsWith('/v1/consumer/money')
      if (message.type() === 'error' && !isUnknown) this.complaints.push(message.text())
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
      .and(this.page.locator(':not([inert] *)')) // not on a sheet that slides away
      .filter({ visible: true })
  }

  /** Two taps before the screen is drawn anew, as from an impatient user of a busy phone. */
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

  /** Confirms the stand-in for fingerprint or face. */
  async confirmDevice() {
    await this.get('device-auth-confirm').click()
  }

  /** Gets as far as the e-mailed code and enters it. */
  async enterEmailCode(email: string, signIn = this.get('home-sign-up')) {
    await signIn.click()
    await this.get('proof-email').fill(email)
    await this.proveEmail(email)
  }

  /** Has a code sent to the address that is entered, and enters it: the last digit is enough. */
  async proveEmail(email: string) {
    await this.get('proof-send').click()
    await this.enterCode(email)
  }

  async enterCode(email: string) {
    const field = this.get('proof-code')
    await field.waitFor() // before it shows, the newest e-mail can be an older one
    await field.fill(await this.world.codeFor(email))
  }

  /** A new account with its first wallet, from where the app is with `signIn`; answers the recovery code. */
  async signUp(email: string, signIn?: Locator): Promise<string> {
    if (!signIn) await this.open()
    await this.enterEmailCode(email, signIn)
    const code = await this.get('recovery-code').textContent({ timeout: 60_000 })
    const done = this.page.getByTestId('recovery-done')
    // A tap in the very moment in which the dialog comes is lost.
    for (let tap = 0; tap < 5 && (await done.count()) > 0; tap += 1) {
      await done.click()
      await done.waitFor({ state: 'detached', timeout: 1000 }).catch(() => {})
    }
    return (code ?? '').replace('\n', '-') // The dialog breaks the line there.
  }

  /** The sheet that was open has slid away. */
  async closed() {
    await this.page.locator('[aria-modal="true"]').waitFor({ state: 'detached' })
  }

  /** Chooses in a select row of the send or receive screen. */
  private async choose(row: 'pick-network' | 'pick-token', name: string) {
    if ((await this.get(row).textContent()) === name) return
    await this.get(row).click()
    await this.tap(name)
    await this.get(row).filter({ hasText: name }).waitFor()
    await this.closed()
  }

  /** The wallet's own address, read off the receive screen, which stays open. */
  async addressOn(network: string): Promise<string> {
    if (!(await this.get('receive-address').isVisible())) await this.get('home-receive').click()
    await this.get('receive-address').waitFor()
    await this.choose('pick-network', network)
    return (await this.get('receive-address').textContent()) ?? ''
  }

  /** On the send screen. */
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

  /** The user turns to another app. */
  async goAway() {
    await this.page.evaluate(showPage, 'hidden' as const)
  }

  /** … and comes back, after so long by the clock of the phone. */
  async comeBack(afterMs = 0) {
    await this.page.evaluate((ms) => {
      const { now } = Date
      Date.now = () => now() + ms
    }, afterMs)
    await this.page.evaluate(showPage, 'visible' as const)
  }

  /** Drags the list in the middle of the screen down, as to load it again. */
  async pullDown() {
    const fingers = await this.context.newCDPSession(this.page)
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
      fingers.send('Input.dispatchTouchEvent', {
        type,
        touchPoints: y === undefined ? [] : [{ x: 200, y }],
      })
    await touch('touchStart', 300)
    for (let y = 320; y <= 560; y += 20) await touch('touchMove', y)
    await touch('touchEnd')
  }

  /** Whether one element hides the middle of another. */
  async covers(cover: string, under: string): Promise<boolean> {
    const { x, y, width, height } = (await this.get(under).boundingBox()) ?? {
      x: 0,
      y: 0,
      width: 0,
      height: 0,
    }
    const middle = { cover, x: x + width / 2, y: y + height / 2 }
    return this.page.evaluate(({ cover, x, y }) => {
      // A cover that lets touches through would not be found.
      const style = document.createElement('style')
      style.textContent = '* { pointer-events: auto !important }'
      document.head.append(style)
      const top = document.elementFromPoint(x, y)
      style.remove()
      return top?.closest(`[data-testid="${cover}"]`) != null
    }, middle)
  }

  async picture(path: string) {
    await this.page.screenshot({ path })
  }
}

/** Runs in the page. */
function showPage(state: 'visible' | 'hidden') {
  Object.defineProperty(document, 'visibilityState', { configurable: true, get: () => state })
  document.dispatchEvent(new Event('visibilitychange'))
}
