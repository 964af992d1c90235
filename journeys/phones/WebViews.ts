import type { Browser, Page } from 'playwright-core'
import type { System } from './NativePhone'
import type { Family, ShadowTree } from './ShadowTree'

/** Runs in every page: many Android phones never update their web view. None may be older than this. */
function makeOld() {
  // What all typed arrays share stays: without it the engine would need minutes for the keys.
  const newer: [object, string][] = [
    [Array.prototype, 'at findLast findLastIndex toSorted toReversed toSpliced with'],
    [Uint8Array.prototype, 'toHex toBase64'],
    [Uint8Array, 'fromHex fromBase64'],
    [String.prototype, 'at isWellFormed toWellFormed'],
    [Object, 'hasOwn groupBy'],
    [Promise, 'withResolvers try'],
    [Array, 'fromAsync'],
    [AbortSignal, 'timeout any'],
    [AbortSignal.prototype, 'throwIfAborted'],
    [Crypto.prototype, 'randomUUID'],
    [globalThis, 'structuredClone Iterator'],
  ]
  for (const [owner, names] of newer) {
    for (const name of names.split(' ')) Reflect.deleteProperty(owner, name)
  }
}

/** The web views of the app, each a page of its own in a real browser. */
export class WebViews {
  private readonly pages = new Map<Family, Promise<Page>>()
  private readonly questions: ((mayLoad: boolean) => void)[] = []
  private isOver = false

  constructor(
    private readonly os: System,
    private readonly tree: ShadowTree,
    private readonly browser: Browser,
    private readonly userAgent: string | undefined,
    private readonly onError: (message: string) => void,
  ) {}

  follow() {
    if (this.isOver) return
    const shown = new Set<Family>()
    for (const [{ view, family }] of this.tree.views()) if (view === 'RNCWebView') shown.add(family)
    for (const family of shown)
      if (!this.pages.has(family)) this.pages.set(family, this.open(family))
    for (const [family, page] of this.pages) {
      if (shown.has(family)) continue
      this.pages.delete(family)
      page.then((open) => open.context().close()).catch(() => {})
    }
  }

  async command(family: Family, name: string, [script]: unknown[]) {
    const page = await this.pages.get(family)
    // A page that has just ended misses the script, as on a phone.
    if (name === 'injectJavaScript') await page?.evaluate(String(script)).catch(() => {})
    else if (name === 'reload') await page?.reload()
  }

  /** The app says whether a view may load what it is about to load. */
  answer(mayLoad: boolean, question: number) {
    this.questions[question]?.(mayLoad)
  }

  async close() {
    this.isOver = true
    await Promise.all([...this.pages.values()].map(async (page) => (await page).context().close()))
  }

  private async open(family: Family): Promise<Page> {
    const { newSource, injectedJavaScript } = family.latest?.props ?? {}
    const context = await this.browser.newContext({ userAgent: this.userAgent })
    const isElsewhere = ({ hostname }: URL) => !/^(localhost|127\.0\.0\.1)$/.test(hostname)
    await context.route(isElsewhere, (route) => route.abort())
    const page = await context.newPage()
    page.on('pageerror', ({ message }) => this.onError(message))
    const event = () => ({ url: page.url(), loading: false, title: '', lockIdentifier: 0 })
    await page.exposeFunction('postToApp', (data: unknown) =>
      this.tree.send(family, 'topMessage', { ...event(), data: String(data) }),
    )
    await page.addInitScript(
      'window.ReactNativeWebView = { postMessage: (text) => postToApp(text) }',
    )

    if (this.os === 'android') await page.addInitScript(makeOld)

    const begin = (url: string) => this.tree.send(family, 'topLoadingStart', { ...event(), url })
    // An iPhone says where a page wants to go, Android where it has got to.
    if (this.os === 'android') {
      page.on('framenavigated', () => begin(page.url()))
      // It calls loaded what a page has given up.
      page.on('requestfailed', (one) => {
        if (!one.isNavigationRequest()) return
        this.tree.send(family, 'topLoadingFinish', { ...event(), url: one.url() })
      })
    } else {
      const progress = (more = {}) =>
        this.tree.send(family, 'topLoadingProgress', { ...event(), progress: 0.5, ...more })
      page.on('request', (one) => {
        if (!one.isNavigationRequest()) return
        begin(one.url())
        progress() // it counts before it leaves
        progress({ url: one.url(), loading: true })
      })
      page.on('requestfailed', (one) => one.isNavigationRequest() && progress())
    }

    const { uri, html, baseUrl } = newSource ?? {}
    const url = html ? baseUrl : uri
    if (html) {
      // The text stands in for whatever the address would answer.
      await page.route(url, (route) => route.fulfill({ contentType: 'text/html', body: html }))
    }
    // Android asks only about what a page itself wants to open.
    if (this.os === 'ios' && !(await this.mayLoad(family, url))) return page
    // Of the two first scripts only the late one: Android may run the early one in the page before.
    if (injectedJavaScript) {
      page.on('load', () => page.evaluate(`(() => { ${injectedJavaScript} })()`).catch(() => {}))
    }
    await page.goto(url).then(
      () => this.tree.send(family, 'topLoadingFinish', event()),
      () => this.tree.send(family, 'topLoadingError', { ...event(), code: -1, description: '' }),
    )
    return page
  }

  private mayLoad(family: Family, url: string) {
    return new Promise<boolean>((resolve) => {
      const lockIdentifier = this.questions.push(resolve) - 1
      this.tree.send(family, 'topShouldStartLoadWithRequest', { url, lockIdentifier })
    })
  }
}
