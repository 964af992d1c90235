import { afterAll, beforeAll, expect, test } from 'vitest'
import { World } from './harness'

const world = new World()
beforeAll(() => world.open())
afterAll(() => world.close())

test('a new user has a wallet with money on several chains', async () => {
  const ann = await world.phone()
  const recoveryCode = await ann.signUp('ann@example.com')
  expect(recoveryCode).toMatch(/^([A-Z0-9]{4}-)+[A-Z0-9]{4}$/)
  await ann.sees('My holdings')
  await expect.poll(() => ann.get('home-total').textContent()).toMatch(/^\$\d{1,3},\d{3}/)
  expect(ann.complaints).toEqual([])
})
