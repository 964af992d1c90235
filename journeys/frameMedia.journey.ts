import { afterAll, beforeAll, expect, test } from 'vitest'
import { World } from './harness'

const world = new World()
beforeAll(() => world.open())
afterAll(() => world.close())

type Library = { photos: object[]; change(): void }

test('under a limited grant the app shows exactly the allowed photos', async () => {
  const phone = await world.phone()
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
  await phone.open('/gallery')
  const answer = async () => JSON.parse((await phone.get('picked').textContent()) || '{}')

  await phone.button('Pick a photo').click()
  await phone.sees("Couldn't load photos. Try again")
  await phone.button('Retry').click()
  await expect.poll(() => phone.page.getByTestId('media-cell').count()).toBeGreaterThan(20)
  await phone.page.evaluate(() => {
    const library = window.__zelvianFake?.mediaLibrary as Library
    library.photos.splice(0, 98)
    for (let event = 0; event < 5; event += 1) library.change()
  })
  await expect.poll(() => phone.page.getByTestId('media-cell').count()).toBe(2)
  await phone.page.getByTestId('media-cell').first().click()
  await expect.poll(answer).toMatchObject({
    status: 'ok',
    assets: [{ fileName: 'photo98.png', width: 40, height: 30, mimeType: 'image/jpeg' }],
  })

  await phone.button('Pick a video').click()
  await phone.sees('1:05')
  await phone.tap('Cancel')
  await expect.poll(answer).toEqual({ status: 'canceled' })
  await phone.button('Pick a video').click()
  await phone.page.getByTestId('media-cell').click()
  await expect.poll(answer).toMatchObject({ assets: [{ duration: 65, mimeType: 'video/mp4' }] })
})

test('a held room stays in sight, and its host is asked before it ends', async () => {
  const phone = await world.phone()
  await phone.open('/gallery')
  await phone.button('Host a room').click()
  await phone.sees('Morning markets')
  await phone.button('Close').click()
  await phone.tap('Cancel')
  await phone.sees('Morning markets')
  await phone.button('Close').click()
  await phone.button('End live').click()
  await phone.page.getByText('Morning markets').waitFor({ state: 'detached' })
})
