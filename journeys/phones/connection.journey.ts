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

test('a response that breaks off fails after its timeout, and Retry sends a new request', async () => {
  await Promise.all(
    phones.map(async (phone) => {
      phone.stalledPath = 'ABCD12'
      phone.start({ url: `${world.origin}/hongbao/ABCD12` })
      await phone.sees('Retry')
      phone.stalledPath = undefined
      await phone.tap('Retry')
      await phone.sees("This red packet doesn't exist or is no longer valid")
      expect(phone.complaints).toEqual([])
    }),
  )
})
