import { expect, test } from 'vitest'
import { startPhones } from './startPhones'

const { world, phones } = startPhones()

test('a code can be read from a photo, and the app reacts to touch afterwards', async () => {
  await Promise.all(
    phones.map(async (phone) => {
      phone.photoCode = `${world.origin}/g/abcd12`
      phone.start()
      await phone.tap('top-scan')
      await phone.tap('Photos')
      await phone.tap('Photos') // A double tap must not open a second picker.
      await phone.sees('screen-GroupDiscover')
      await phone.tap('Back')
      await phone.tap('top-scan')
      await phone.sees('Photos')
    }),
  )
})

test('a link that is tapped while the photo picker is open opens its screen afterwards', async () => {
  await Promise.all(
    phones.map(async (phone) => {
      phone.photoCode = undefined
      phone.linkDuringPicker = `${world.origin}/g/abcd12`
      await phone.restart()
      await phone.tap('top-scan')
      await phone.tap('Photos')
      await phone.sees('screen-GroupDiscover')
      await expect.poll(() => phone.find('Photos')).toBeUndefined()
      await phone.tap('Back')
      await phone.tap('top-scan')
      await phone.sees('Photos')
    }),
  )
})
