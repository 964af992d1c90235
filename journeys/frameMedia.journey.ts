/*
 * Sends a photo from a fake media library with limited access, and checks how a video's length is
 * shown. The library starts with 100 photos and a failing first load, then shrinks to two while
 * the picker is open. The group to send to is created through the API with the phone's own
 * session, which spares the test the screens for it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { getSession } from './getSession'
import { World } from './harness'

const world = new World()
beforeAll(() => world.openWithAccounts())
afterAll(() => world.close())

/**
 * The init script sets no `change`, so the page itself has to add it before the test calls it.
 */
type Library = { photos: object[]; change(): void }

test('with limited photo access, the picker shows exactly the allowed photos', async () => {
  const phone = await world.phoneOf('ann')
  await phone.context.addInitScript(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 40, height: 30 })
    const uri = canvas.toDataURL()
    const item = (id: string, duration = 0) => {
      return { id, uri, fileName: `${id}.png`, width: 40, height: 30, duration }
    }
    window.__zelvianFake = {
      mediaLibrary: {
        access: 'limited',
        photos: Array.from({ length: 100 }, (_, index) => item(`photo${index}`)),
        videos: [item('video', 64.6)],
        failures: 1,
      },
    }
  })
  // Reloads the page, which also makes the init script take effect: `phoneOf` had opened the app
  // before it was added.
  const { callApi } = await getSession(phone)
  const group = { type: 'group', title: 'Friends', joinMode: 'apply', discoverable: false }
  await callApi('im/v1/im/conversations', {
    ...group,
    clientId: 'a',
    token: null,
    memberUserIds: [],
  })
  await phone.get('tab-market').click()
  await phone.tap('Chats')
  await phone.button('Agree and continue').click()
  await phone.tap('Friends')

  await phone.button('More').last().click()
  await phone.button('Photo').click()
  await phone.sees("Couldn't load photos. Try again")
  await phone.button('Retry').click()
  await expect.poll(() => phone.page.getByTestId('media-cell').count()).toBeGreaterThan(20)
  await phone.page.evaluate(() => {
    const library = window.__zelvianFake?.mediaLibrary as Library
    // Removes photo0 to photo97 and leaves two. Five change events in a row must not produce
    // duplicates or bring back removed photos.
    library.photos.splice(0, 98)
    for (let event = 0; event < 5; event += 1) library.change()
  })
  await expect.poll(() => phone.page.getByTestId('media-cell').count()).toBe(2)
  await phone.page.getByTestId('media-cell').first().click()
  await phone.button('Send').click()
  const sent = phone.get('screen-ChatRoom').locator('img[src*="/uploads/"]')
  // `naturalWidth` stays 0 until a picture has loaded, so this waits for exactly one uploaded
  // photo that really displays.
  const widths = () =>
    sent.evaluateAll((all) => all.map((picture) => (picture as HTMLImageElement).naturalWidth))
  await expect.poll(widths).toEqual([expect.toSatisfy((width) => width > 0)])

  await phone.button('More').last().click()
  await phone.button('Video').click()
  // 64.6 seconds are rounded to 65, shown as 1:05.
  await phone.sees('1:05')
  await phone.tap('Cancel')
  await phone.sheetsClosed()
})
