/*
 * Checks what surrounds the screens: starting, updating, locking, going back and moving the focus.
 * Each test opens its own phones, so storage and init scripts don't leak between tests, but they
 * share one service and what is set on it. Init scripts put `window.__zelvianFake` in place before
 * the app's code runs, which is how a test decides what the device reports. They run again on each
 * later load of the same phone.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { World } from './harness'

const world = new World()
beforeAll(() => world.open())
afterAll(() => world.close())

test('the app starts without its fonts, and can reload a screen that failed to load', async () => {
  const phone = await world.phone()
  await phone.context.route('**/*.ttf', (route) => route.abort())
  await phone.open()
  await phone.get('tab-home').waitFor()
  // The home screen has to be loaded before the connection goes, so that opening Settings is the
  // step that fails.
  await phone.context.setOffline(true)
  await phone.get('top-gear').click()
  await phone.sees("This screen couldn't open")
  await phone.context.setOffline(false)
  await phone.tap('Retry')
  await phone.get('settings-app-lock').waitFor()
})

test('an optional update is offered once, a forced one cannot be dismissed', async () => {
  const popup = { enabled: true, url: `${world.origin}/download`, title: '9.9' }
  const android = { url: `${world.origin}/download`, versionCode: 99, popup }
  // The service hands this file to every phone, but the first phone below reports Android, the one
  // system that the file has an entry for.
  await world.dev('set', { key: 'versionFile', value: { android } })
  const phone = await world.phone()
  await phone.context.addInitScript(() => {
    window.__zelvianFake = { ota: { system: 'Android' } }
  })
  await phone.open()
  await phone.sees('New version available 9.9')
  await phone.tap('Not now')
  await phone.sheetsClosed()

  const forced = { ...android, min: 99, popup: { ...popup, force: true } }
  await world.dev('set', { key: 'versionFile', value: { android: forced } })
  await phone.open()
  await phone.sees('This version is too old. Update to keep using the app')
  // Escape must have no effect. If it closed the dialog, the tap on its button below would find
  // nothing.
  await phone.page.keyboard.press('Escape')
  // The wait for the new page starts together with the tap, because the page may open before a
  // later wait could notice it.
  const [download] = await Promise.all([
    phone.context.waitForEvent('page'),
    phone.tap('Update now'),
  ])
  expect(download.url()).toContain('/download')
  await phone.sees('New version available 9.9')

  // Other systems can't install the file, so they must not be locked out.
  const other = await world.phone()
  // The answer has to be read in full before the tab is tapped. Otherwise the tap could succeed
  // merely because the app didn't know about the forced version yet.
  const [versionResponse] = await Promise.all([
    other.page.waitForResponse(/version\.json/),
    other.open(),
  ])
  await versionResponse.finished()
  await other.get('tab-assets').click()
  // The service outlives this test, so the forced update must not stay on it.
  await world.dev('set', { key: 'versionFile' })
})

test('a critical over-the-air update asks for a restart once', async () => {
  const phone = await world.phone()
  await phone.context.addInitScript(() => {
    window.__zelvianFake = { ota: { enabled: true, found: { criticalIndex: 1 } } }
  })
  await phone.open()
  await phone.get('tab-home').waitFor()
  await phone.toForeground()
  await phone.sees('New version ready')
  await phone.tap('Later')
  // Reads the counter that the fake updater keeps in the page, or 0 as long as nothing was
  // fetched.
  const fetched = () =>
    phone.page.evaluate(() => {
      const { ota = {} } = window.__zelvianFake ?? {}
      return (ota as { fetched?: number }).fetched ?? 0
    })
  const before = await fetched()
  // Moves the clock by 31 minutes, 1,860,000 ms, so that the app looks for updates again.
  await phone.toForeground(31 * 60_000)
  // A further fetch proves that the update was found again. Only then does the missing prompt mean
  // that it isn't repeated.
  await expect.poll(fetched).toBeGreaterThan(before)
  expect(await phone.page.getByText('New version ready').count()).toBe(0)
})

test('the privacy cover and the app lock hide recovery codes and sheets', async () => {
  const phone = await world.phone()
  await phone.open()
  // Unlike `signUp`, this stops at the recovery code, which has to be on screen when the app goes
  // to the background.
  await phone.enterEmailCode('cover@example.com')
  await phone.get('recovery-code').waitFor({ timeout: 60_000 })
  await phone.toBackground()
  await phone.get('privacy-cover').waitFor()
  await expect.poll(() => phone.covers('privacy-cover', 'recovery-code')).toBe(true)
  await phone.toForeground()
  await phone.get('privacy-cover').waitFor({ state: 'detached' })
  await phone.get('recovery-done').click()

  await phone.get('top-gear').click()
  await phone.get('settings-app-lock').click()
  await phone.confirmDevice()
  await phone.page.goBack()
  // Both calls run in one go inside the page. As separate steps, Playwright would wait for the
  // sheet to stand still, and Back would come too late.
  await phone.get('home-more').evaluate((button: HTMLElement) => {
    button.click()
    history.back() // while the sheet slides in
  })
  await phone.sheetsClosed()
  await phone.get('home-more').click()
  await phone.get('more-gas').waitFor()
  await phone.toBackground()
  // 61 seconds away is long enough for the app to lock. Cancelling the prompt then leaves the lock
  // on screen, where its position over the sheet can be checked.
  await phone.toForeground(61_000)
  await phone.get('device-auth-cancel').click()
  await expect.poll(() => phone.covers('app-lock', 'more-gas')).toBe(true)
  await phone.get('app-unlock').click()
  await phone.confirmDevice()
  // The sheet was covered, not closed, so it must still work after unlocking.
  await phone.get('more-gas').click()
  await phone.get('screen-GasPack').waitFor()

  // After a locked start, the home screen must not show even for a single frame.
  await phone.context.addInitScript(() => {
    // Looks at the page before each paint and schedules itself again. What it logs ends up in
    // `phone.errors`.
    requestAnimationFrame(function checkFrame() {
      const shows = (id: string) => document.querySelector(`[data-testid="${id}"]`) !== null
      if (shows('home-total') && !shows('app-lock'))
        console.error('The home screen showed before the lock')
      requestAnimationFrame(checkFrame)
    })
  })
  await phone.open()
  await phone.get('device-auth').waitFor()
  // Has to be checked here: the frame check also runs on the next load, where the home screen may
  // show without a lock and would be logged.
  expect(phone.errors).toEqual([])

  // If the phone's screen lock was removed, the app opens without it.
  await phone.context.addInitScript(() => {
    window.__zelvianFake = { deviceAuth: { secured: false } }
  })
  await phone.open()
  await phone.get('app-lock').waitFor({ state: 'detached' })
  await phone.get('home-more').click()
})

test('Back works after reloads, and the Tab key reaches only visible screens', async () => {
  const phone = await openFromPage('/health')
  const { page } = phone
  for (let load = 0; load < 2; load += 1) {
    await page.reload()
    await phone.get('tab-home').waitFor()
  }
  // One step back must be enough to leave the app, so the two reloads may not have added history
  // entries.
  await page.evaluate(() => history.back())
  await page.waitForURL('**/health')
  await page.goForward()

  for (let visit = 0; visit < 2; visit += 1) {
    await phone.get('top-gear').click()
    await phone.get('screen-Settings').waitFor()
    await page.goBack()
    await phone.get('screen-home').waitFor()
    await page.reload()
  }

  await phone.get('tab-assets').click()
  await phone.get('screen-assets').waitFor()
  const reached = new Set<string | null>()
  for (let step = 0; step < 40; step += 1) {
    await page.keyboard.press('Tab')
    // Screens are nested, and outer ones match too if the focus is inside them. The last match in
    // document order is the innermost.
    const screen = page.locator('[data-testid^="screen-"]:has(:focus)').last()
    if (await screen.count()) reached.add(await screen.getAttribute('data-testid'))
  }
  // Upper case sorts before lower case, hence Tabs first. Any hidden screen that took the focus
  // would appear as an extra name.
  expect([...reached].sort()).toEqual(['screen-Tabs', 'screen-assets'])

  await phone.get('tab-trade').click()
  await phone.get('swap-pay').waitFor()
  // Typed without tapping a field first. The comma becomes a point, so 12,5 turns into 12.5, and
  // Backspace leaves "12.".
  await page.keyboard.type('12,5')
  await page.keyboard.press('Backspace')
  await expect.poll(() => phone.get('swap-pay-amount').textContent()).toBe('12.')
})

/** Opens the app from another page, so that the browser can go back to it. */
async function openFromPage(path: string) {
  const phone = await world.phone()
  await phone.open(path)
  // This second load puts the app after `path` in the history, which gives Back somewhere to go.
  await phone.open()
  await phone.get('tab-home').waitFor()
  return phone
}
