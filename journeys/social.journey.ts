import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'

const world = new World()
beforeAll(() => world.open())
afterAll(() => world.close())

/** What a signed-up user's app would ask the service for. */
async function writerOf(email: string) {
  async function post(path: string, body: unknown, token = '') {
    const answer = await fetch(`${world.origin}/api/${path}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', authorization: `Bearer ${token}` },
      body: JSON.stringify(body),
    })
    if (!answer.ok) throw new Error(`${path}: ${answer.status} ${await answer.text()}`)
    return answer.json()
  }
  const auth = 'consumer/v1/consumer/auth'
  await post(`${auth}/email-otp`, { email })
  const { tempToken } = await post(`${auth}/verify-otp`, { email, otp: await world.codeFor(email) })
  const { token } = await post(`${auth}/otp-login`, { tempToken })
  return (text: string) => post('social/v1/social/post', { text }, token)
}

const openFeed = (phone: Phone) => phone.get('tab-market').click()

test('a post reaches the feed of another user, and a refused like goes back', async () => {
  const [ann, bob] = await Promise.all([world.phone(), world.phone({ promisesOnly: true })])
  await ann.signUp('ann.social@example.com')
  await bob.signUp('bob.social@example.com')
  const write = await writerOf('ann.social@example.com')
  await write('Ann says hello')

  await openFeed(bob)
  await bob.sees('Ann says hello')
  const like = () => bob.page.getByRole('button', { name: /^Like/ }).first()
  let refuse = () => {}
  const isSeen = new Promise<void>((resolve) => {
    refuse = resolve
  })
  await bob.page.route('**/post/*/like', async (route) => {
    await isSeen
    await route.fulfill({ status: 500 })
  })
  await like().click()
  await expect.poll(() => like().getAttribute('aria-pressed')).toBe('true')
  refuse()
  await expect.poll(() => like().getAttribute('aria-pressed')).not.toBe('true')

  await bob.page.unroute('**/post/*/like')
  await like().click()
  await bob.page.getByRole('button', { name: 'Like 1', exact: true }).first().waitFor()
  await openFeed(ann)
  await ann.page.getByRole('button', { name: 'Like 1', exact: true }).first().waitFor()

  // What is there already is no news.
  const looked = bob.page.waitForResponse(/feed.*limit=1$|feed.*limit=1&/)
  await bob.comeBack()
  await looked
  expect(await bob.page.getByText('New posts').count()).toBe(0)

  // Whoever comes back to the feed learns of what is new.
  await bob.get('tab-home').click()
  await write('Ann is still here')
  await openFeed(bob)
  await bob.tap('New posts')
  await bob.sees('Ann is still here')
})

test('scrolling through the pages shows every post once', async () => {
  const reader = await world.phone()
  await reader.signUp('reader.social@example.com')
  const write = await writerOf('reader.social@example.com')
  for (let index = 1; index <= 45; index += 1) await write(`Post number ${index}.`)

  await openFeed(reader)
  for (let number = 45; number >= 1; number -= 1) {
    // Fails when there are two of them.
    await reader.page
      .getByText(`Post number ${number}.`, { exact: true })
      .scrollIntoViewIfNeeded({ timeout: 60_000 })
  }

  // Whoever looks at one of them finds the list where it was, though it still moved under the finger.
  const oldest = reader.page.getByText('Post number 1.', { exact: true })
  const top = await oldest.evaluate(async (post: HTMLElement) => {
    const isMoved = new Promise((resolve) => {
      document.addEventListener('scroll', resolve, { capture: true, once: true })
    })
    post.scrollIntoView({ block: 'center' })
    await isMoved
    post.click()
    return post.getBoundingClientRect().top
  })
  await reader.sees('No comments yet')
  await reader.button('Back').click()
  await expect.poll(async () => (await oldest.boundingBox({ timeout: 1000 }))?.y).toBe(top)
})

test('an author sees the new post, a reposter keeps the place, and news covers no button', async () => {
  const ann = await world.phone()
  await ann.signUp('ann.place@example.com')
  const write = await writerOf('ann.place@example.com')
  for (let index = 1; index <= 30; index += 1) await write(`Line ${index}.`)
  await openFeed(ann)
  const line = (number: number) => ann.page.getByText(`Line ${number}.`, { exact: true })
  const topOf = async (number: number) => (await line(number).boundingBox({ timeout: 1000 }))?.y
  const goTo = async (number: number) => {
    while (!(await line(number).isVisible())) {
      await ann.page.mouse.move(200, 500)
      await ann.page.mouse.wheel(0, 400)
    }
    await line(number).evaluate((post: HTMLElement) => post.scrollIntoView({ block: 'center' }))
  }

  await ann.sees('Line 30.')
  await write('What is this?')
  await ann.goAway()
  await ann.comeBack()
  const pill = ann.button('New posts')
  await pill.waitFor()
  const { y: top = 0 } = (await pill.boundingBox()) ?? {}
  const tab = await ann.page.getByRole('tab', { name: 'Rankings' }).boundingBox()
  expect(top).toBeGreaterThanOrEqual((tab?.y ?? 0) + (tab?.height ?? 0) - 8)

  await goTo(5)
  const row = ann.page.locator('[tabindex="0"]').filter({ has: line(5) })
  const repost = row.getByRole('button', { name: /^Repost/ })
  await repost.click({ trial: true }) // the list was still moving
  const before = await topOf(5)
  await repost.click()
  await ann.button('Publish').click()
  await expect.poll(() => topOf(5)).toBe(before)

  await ann.button('Publish').click()
  await ann.tap('Write a post')
  await ann.page.getByLabel('Share your thoughts or trading views…').fill('Look at me')
  await ann.button('Publish').click()
  await ann.sees('Look at me')
  await expect
    .poll(async () => (await ann.page.getByText('Look at me').boundingBox())?.y)
    .toBeLessThan(400)
})
