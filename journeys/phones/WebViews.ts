import type { Browser, Page } from 'playwright-core'
import type { System } from './NativePhone'
import type { Family, ShadowTree } from './ShadowTree'

/** Removes newer JavaScript functions from a page, to simulate the oldest supported web view on Android. */
function removeNewerFunctions() {
  // Keeps the methods that all typed arrays share: without them, creating keys would take minutes.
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

/** Runs each web view of the app as a page in a real browser. */
export class WebViews {
  private readonly pages = new Map<Family, Promise<Page>>()
  private readonly pendingDecisions: ((mayLoad: boolean) => void)[] = []
  private isClosed = false

  constructor(
    private readonly os: System,
    private readonly tree: ShadowTree,
    private readonly browser: Browser,
    private readonly userAgent: string | undefined,
    private readonly onError: (message: string) => void,
  ) {}

  update() {
    if (this.isClosed) return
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
    // As on a phone, a closed page ignores scripts.
    if (name === 'injectJavaScript') await page?.evaluate(String(script)).catch(() => {})
    else if (name === 'reload') await page?.reload()
  }

  /** Passes on the app's decision whether a web view may load a URL. */
  decide(mayLoad: boolean, id: number) {
    this.pendingDecisions[id]?.(mayLoad)
  }

  async close() {
    this.isClosed = true
    await Promise.all([...this.pages.values()].map(async (page) => (await page).context().close()))
  }

  private async open(family: Family): Promise<Page> {
    const { newSource, injectedJavaScript } = family.latest?.props ?? {}
    const context = await this.browser.newContext({ userAgent: this.userAgent })
    const isOnline = ({ hostname }: URL) => !/^(localhost|127\.0\.0\.1)$/.test(hostname)
    await context.route(isOnline, (route) => route.abort())
    const page = await context.newPage()
    page.on('pageerror', ({ message }) => this.onError(message))
    const event = () => ({ url: page.url(), loading: false, title: '', lockIdentifier: 0 })
    await page.exposeFunction('postToApp', (data: unknown) =>
      this.tree.send(family, 'topMessage', { ...event(), data: String(data) }),
    )
    await page.addInitScript(
      'window.ReactNativeWebView = { postMessage: (text) => postToApp(text) }',
    )

    if (this.os === 'android') await page.addInitScript(removeNewerFunctions)

    const sendStart = (url: string) =>
      this.tree.send(family, 'topLoadingStart', { ...event(), url })
    // iOS reports a navigation before it starts, Android when it is committed.
    if (this.os === 'android') {
      page.on('framenavigated', () => sendStart(page.url()))
      // Android reports cancelled navigations as loaded.
      page.on('requestfailed', (request) => {
        if (!request.isNavigationRequest()) return
        this.tree.send(family, 'topLoadingFinish', { ...event(), url: request.url() })
      })
    } else {
      const progress = (more = {}) =>
        this.tree.send(family, 'topLoadingProgress', { ...event(), progress: 0.5, ...more })
      page.on('request', (request) => {
        if (!request.isNavigationRequest()) return
        sendStart(request.url())
        progress() // iOS reports progress before the page changes.
        progress({ url: request.url(), loading: true })
      })
      page.on('requestfailed', (request) => request.isNavigationRequest() && progress())
    }

    const { uri, html, baseUrl } = newSource ?? {}
    const url = html ? baseUrl : uri
    if (html) {
      // Serves the given HTML at its base URL.
      await page.route(url, (route) => route.fulfill({ contentType: 'text/html', body: html }))
    }
    // Android asks only for navigations by the page.
    if (this.os === 'ios' && !(await this.mayLoad(family, url))) return page
    // Runs only the later of the two injected scripts: Android may run the earlier one in the previous page.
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
      const lockIdentifier = this.pendingDecisions.push(resolve) - 1
      this.tree.send(family, 'topShouldStartLoadWithRequest', { url, lockIdentifier })
    })
  }
}
