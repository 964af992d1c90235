import { afterAll, beforeAll, expect, test } from 'vitest'
import { World } from '../harness'
import { NativePhone } from './NativePhone'

const world = new World()
const phones = [new NativePhone(world, 'ios'), new NativePhone(world, 'android')]

beforeAll(() => world.open())
afterAll(async () => {
  await Promise.all(phones.map((phone) => phone.end()))
  await world.close()
})

test('a code can be read from a photo, and the app reacts to touch afterwards', async () => {
  await Promise.all(
    phones.map(async (phone) => {
      phone.photoCode = `${world.origin}/g/abcd12`
      phone.start()
      await phone.tap('top-scan')
      await phone.tap('Album')
      await phone.sees('screen-GroupDiscover')
      await phone.tap('Back')
      await phone.tap('top-scan')
      await phone.sees('Album')
      expect(phone.complaints).toEqual([])
    }),
  )
})
