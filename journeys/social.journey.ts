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
  const [ann, bob] = await Promise.all([world.phone(), world.phone()])
  await ann.signUp('ann.social@example.com')
  await bob.signUp('bob.social@example.com')
  const write = await writerOf('ann.social@example.com')
  await write('Ann says hello')

  await openFeed(bob)
  await bob.sees('Ann says hello')
  const like = () => bob.page.getByRole('button', { name: /^Like/ }).first()
  await world.dev('fault', {
    method: 'POST',
    path: '/api/social/v1/social/post/*',
    status: 500,
    delayMs: 1000,
  })
  await like().click()
  await expect.poll(() => like().getAttribute('aria-pressed')).toBe('true')
  await expect.poll(() => like().getAttribute('aria-pressed')).not.toBe('true')

  await world.endFaults()
  await like().click()
  await bob.page.getByRole('button', { name: 'Like 1', exact: true }).first().waitFor()
  await openFeed(ann)
  await ann.page.getByRole('button', { name: 'Like 1', exact: true }).first().waitFor()
})

test('scrolling through the pages shows every post once', async () => {
  const reader = await world.phone()
  await reader.signUp('reader.social@example.com')
  const write = await writerOf('reader.social@example.com')
  for (let index = 1; index <= 45; index += 1) await write(`Post number ${index}.`)

  await openFeed(reader)
  await reader.sees('Post number 45.')
  await reader.page.mouse.move(200, 500)
  const seen = new Set<string>()
  const twice: string[] = []
  await expect
    .poll(async () => {
      const shown = await reader.page.getByText(/^Post number \d+\.$/).allTextContents()
      twice.push(...shown.filter((text, index) => shown.indexOf(text) !== index))
      for (const text of shown) seen.add(text)
      await reader.page.mouse.wheel(0, 300)
      return seen.size
    })
    .toBe(45)
  expect(twice).toEqual([])
})
