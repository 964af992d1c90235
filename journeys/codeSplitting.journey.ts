/*
 * Runs the web build in a browser with its chunks arriving alone, late or not at all. The first
 * test runs loadEachAlone inside the page and gets back a count and a list of failures. The other
 * two block chunks by URL pattern before the app opens, then use it as a user would. They share
 * one World, but each test asks it for a phone of its own.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { World } from './harness'

const world = new World()
beforeAll(() => world.open())
afterAll(() => world.close())

type Build = Window & {
  codeFiles: { files: string[]; needs: Record<string, number[]> }
  __r(module: number): unknown
}

/** Loads and runs each lazy chunk alone in a fresh page. */
async function loadEachAlone() {
  const { files, needs } = (window as unknown as Build).codeFiles
  const loaded = (element: HTMLElement) =>
    new Promise((resolve) => element.addEventListener('load', resolve))
  const failures: string[] = []
  const parts = Object.entries(needs)

  for (const [id, needed] of parts) {
    // A new frame has its own module registry, so modules defined by an earlier chunk can't hide a
    // missing dependency of this one.
    const frame = document.createElement('iframe')
    frame.src = '/'
    document.body.append(frame)
    await loaded(frame)
    const page = frame.contentWindow as unknown as Build
    const scripts = needed.map((file) => {
      const script = page.document.createElement('script')
      script.src = files[file] ?? ''
      page.document.head.append(script)
      return loaded(script)
    })
    await Promise.all(scripts)
    try {
      page.__r(Number(id))
    } catch (error) {
      failures.push(`${needed.map((file) => files[file])}: ${error}`)
    }
    frame.remove()
  }
  return { parts: parts.length, failures }
}

test('every lazy chunk can be the first to load', async () => {
  const { page } = await world.phone()
  // The start-up code without its last line, which starts the app and would load more chunks.
  let code: string | undefined
  await page.route(/\/app-\w+\.js$/, async (route) => {
    // Each frame requests this file again; the edited text is kept from the first request.
    code ??= (await (await route.fetch()).text()).replace(/\n__r\(\d+\);$/, '')
    await route.fulfill({ contentType: 'text/javascript; charset=utf-8', body: code })
  })
  await page.goto(world.origin)
  const { parts, failures } = await page.evaluate(loadEachAlone)
  expect(failures).toEqual([])
  // Without this check, an empty list of chunks would pass.
  expect(parts).toBeGreaterThan(50)
})

test('the first screen has all its texts before other chunks load', async () => {
  const phone = await world.phone()
  // The negative lookahead lets head, libraries and app files through and aborts the rest.
  await phone.page.route(/\/_expo\/(?!.*\/(head|libraries|app)-)/, (route) => route.abort())
  await phone.open()
  await phone.get('tab-assets').click()
  await phone.button('Retry').waitFor()
  await phone.get('tab-home').click()
  await phone.get('home-more').click()
  await phone.get('more-settings').waitFor()
  expect(await phone.page.locator('body').innerText()).not.toMatch(/\p{Script=Han}/u)
})

test('after a new deployment, the first "Retry" reloads the page', async () => {
  const phone = await world.phone()
  const lazyChunks = /\/_expo\/(?!.*\/(head|libraries|app|texts)-)/
  await phone.page.route(lazyChunks, (route) => route.fulfill({ status: 404 }))
  await phone.open()
  await phone.get('tab-assets').click()
  await phone.button('Retry').waitFor()
  await phone.page.unroute(lazyChunks)
  // Listening starts before the click, because a quick reload could otherwise be missed.
  const loaded = phone.page.waitForEvent('load')
  await phone.button('Retry').click()
  await loaded
})
