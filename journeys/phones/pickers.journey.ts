/*
 * Checks that the app stays usable around the system's photo picker and share sheet. The phones
 * are set up through fields such as `photoCode` and `linkDuringPicker`, which stay set until a
 * test changes them, so each test clears what the one before has left.
 */
import { expect, test } from 'vitest'
import { callApi, signUp, startPhones } from './startPhones'

const { world, ann, phones } = startPhones()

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
      // With no code in the photo, only the tapped link can lead to the group screen.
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

test('the menus of a live room open the share sheet and the photo picker', async () => {
  // Otherwise the link would arrive again while the pickers of this test are open.
  ann.linkDuringPicker = undefined
  await ann.end()
  await signUp(ann)
  await callApi(ann, 'im/v1/im/conversations', { type: 'group', title: 'Friends' })
  const { room } = await callApi(ann, 'live/v1/live/rooms', { title: 'Evening talk' })
  await ann.restart({ url: `${world.origin}/live/${room.code}` })
  await ann.tap('Agree and continue')
  // Counting starts inside the room. The share sheet makes it 1 and the photo picker 2, so a
  // picker that opens twice does not go unnoticed.
  ann.openedPickers = 0

  await ann.tap('Share')
  await ann.tap('Share link')
  await expect.poll(() => ann.openedPickers).toBe(1)
  await ann.tap('Settings')
  await ann.tap('Change background')
  await expect.poll(() => ann.openedPickers).toBe(2)
})
