/*
 * Drives two phones through the social feed of one service, which is opened before the first test
 * and closed after the last. Most posts are written over the HTTP API, so they reach a phone as
 * somebody else's action would, while likes, reposts and one post go through the screen. The tests
 * share the service and its accounts, so posts of earlier tests stay in the feed, and each test
 * looks for texts of its own.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'

const world = new World()
beforeAll(() => world.openWithAccounts())
afterAll(() => world.close())

/** Signs in through the API. Returns a function that publishes posts as this user. */
async function signInAsAuthor(email: string) {
  // Throws with the path, status and response text, so a failed step of the setup stops the test
  // where it happens. The sign-in calls have no token yet and use the empty default.
  async function post(path: string, body: unknown, token = '') {
    const response = await fetch(`${world.origin}/api/${path}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', authorization: `Bearer ${token}` },
      body: JSON.stringify(body),
    })
    if (!response.ok) throw new Error(`${path}: ${response.status} ${await response.text()}`)
    return response.json()
  }
  const auth = 'consumer/v1/consumer/auth'
  // The code has to be requested before codeFor can return it. It is exchanged for a temporary
  // token, and that one for the token which the returned function keeps.
  await post(`${auth}/email-otp`, { email })
  const { tempToken } = await post(`${auth}/verify-otp`, { email, otp: await world.codeFor(email) })
  const { token } = await post(`${auth}/otp-login`, { tempToken })
  return (text: string) => post('social/v1/social/post', { text }, token)
}

const openFeed = (phone: Phone) => phone.get('tab-market').click()

test("a post reaches other users' feeds, and a failed like is undone", async () => {
  const [ann, bob] = await Promise.all([
    world.phoneOf('ann'),
    world.phoneOf('bob', { contractOnly: true }),
  ])
  const publish = await signInAsAuthor('ann@example.com')
  await publish('Ann says hello')

  await openFeed(bob)
  await bob.sees('Ann says hello')
  // Searches again on each call. The pattern fits both "Like" and "Like 1", so it still finds the
  // button after the count has changed.
  const like = () => bob.page.getByRole('button', { name: /^Like/ }).first()
  let refuse = () => {}
  // The promise runs this callback at once, so refuse already is the real resolve function when
  // the route below starts to wait.
  const seen = new Promise<void>((resolve) => {
    refuse = resolve
  })
  // Holds the like request until refuse() is called. With an immediate error, the pressed state
  // could vanish before the test has seen it.
  await bob.page.route('**/post/*/like', async (route) => {
    await seen
    await route.fulfill({ status: 500 })
  })
  await like().click()
  await expect.poll(() => like().getAttribute('aria-pressed')).toBe('true')
  refuse()
  await expect.poll(() => like().getAttribute('aria-pressed')).not.toBe('true')

  // From here on, likes reach the service. The count on Ann's phone then shows that the like was
  // stored and not just drawn on Bob's.
  await bob.page.unroute('**/post/*/like')
  await like().click()
  await bob.page.getByRole('button', { name: 'Like 1', exact: true }).first().waitFor()
  await openFeed(ann)
  await ann.page.getByRole('button', { name: 'Like 1', exact: true }).first().waitFor()

  // Posts that are already visible don't count as new.
  const feedRequest = bob.page.waitForResponse(/feed.*limit=1$|feed.*limit=1&/)
  // The wait for the response starts before this call, so a quick answer isn't missed. Its pattern
  // accepts limit=1 but not limit=10.
  await bob.toForeground()
  await feedRequest
  expect(await bob.page.getByText('New posts').count()).toBe(0)

  // Returning to the feed checks for new posts.
  await bob.get('tab-home').click()
  // Published while Bob is on another tab, so his return to the feed has something to find.
  await publish('Ann is still here')
  await openFeed(bob)
  await bob.tap('New posts')
  await bob.sees('Ann is still here')
})

test('scrolling through all pages shows every post once', async () => {
  const reader = await world.phoneOf('bob')
  const publish = await signInAsAuthor('bob@example.com')
  // Publishes one after the other, so that number 45 is the newest and the loop below can read
  // downwards.
  for (let index = 1; index <= 45; index += 1) await publish(`Post number ${index}.`)

  await openFeed(reader)
  for (let number = 45; number >= 1; number -= 1) {
    // Fails if the post shows twice.
    await reader.page
      .getByText(`Post number ${number}.`, { exact: true })
      .scrollIntoViewIfNeeded({ timeout: 60_000 })
  }

  // Back from a post restores the scroll position, even if the list was still moving at the tap.
  const oldest = reader.page.getByText('Post number 1.', { exact: true })
  // Scrolls and taps inside the page, because a round trip to the test between the two would give
  // the list time to stop. The listener captures, as scroll events of elements don't bubble.
  const top = await oldest.evaluate(async (post: HTMLElement) => {
    const scrolled = new Promise((resolve) => {
      document.addEventListener('scroll', resolve, { capture: true, once: true })
    })
    post.scrollIntoView({ block: 'center' })
    await scrolled
    post.click()
    return post.getBoundingClientRect().top
  })
  await reader.sees('No comments yet')
  await reader.button('Back').click()
  await expect.poll(async () => (await oldest.boundingBox({ timeout: 1000 }))?.y).toBe(top)
})

test('the feed scrolls to the user\'s new post and stays in place after a repost, and "New posts" covers no tab', async () => {
  const ann = await world.phoneOf('ann')
  const publish = await signInAsAuthor('ann@example.com')
  for (let index = 1; index <= 30; index += 1) await publish(`Line ${index}.`)
  await openFeed(ann)
  const line = (number: number) => ann.page.getByText(`Line ${number}.`, { exact: true })
  const topOf = async (number: number) => (await line(number).boundingBox({ timeout: 1000 }))?.y
  const scrollTo = async (number: number) => {
    // Turns the wheel until the row is visible, as a distant row may not be rendered yet. It only
    // moves down, so the wanted line must be below the current position. The mouse has to be over
    // the list to scroll it.
    while (!(await line(number).isVisible())) {
      await ann.page.mouse.move(200, 500)
      await ann.page.mouse.wheel(0, 400)
    }
    await line(number).evaluate((post: HTMLElement) => post.scrollIntoView({ block: 'center' }))
  }

  await ann.sees('Line 30.')
  await publish('What is this?')
  // The post came through the API, so the app learns of it when it returns to the foreground and
  // checks.
  await ann.toBackground()
  await ann.toForeground()
  const pill = ann.button('New posts')
  await pill.waitFor()
  const { y: top = 0 } = (await pill.boundingBox()) ?? {}
  const tab = await ann.page.getByRole('tab', { name: 'Rankings' }).boundingBox()
  // The pill may overlap the tab by up to 8 pixels: with a tab at 50 that is 40 high, its top must
  // be at 82 or lower on the screen.
  expect(top).toBeGreaterThanOrEqual((tab?.y ?? 0) + (tab?.height ?? 0) - 8)

  await scrollTo(5)
  const row = ann.page.locator('[tabindex="0"]').filter({ has: line(5) })
  const repost = row.getByRole('button', { name: /^Repost/ })
  await repost.click({ trial: true }) // waits until the list stands still
  // Measured after the trial click, since a position taken while the list moves couldn't be
  // compared later.
  const before = await topOf(5)
  await repost.click()
  await ann.button('Publish').click()
  await expect.poll(() => topOf(5)).toBe(before)

  // "Publish" has two roles here: this one leads to "Write a post", and the one below sends the
  // text.
  await ann.button('Publish').click()
  await ann.tap('Write a post')
  await ann.page.getByLabel('Share your thoughts or trading views…').fill('Look at me')
  await ann.button('Publish').click()
  await ann.sees('Look at me')
  await expect
    .poll(async () => (await ann.page.getByText('Look at me').boundingBox())?.y)
    .toBeLessThan(400)
})
