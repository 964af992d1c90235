/*
 * Checks that links lead to the right screen, whichever way they enter the app. Guests open them
 * by address and must not be sent there again by a reload, unless they sign up afterwards. A
 * signed-in user then goes through the browser, scanned QR codes, a push notification and an inbox
 * notice, going back between most steps so that each starts from a known screen.
 */
import { toBuffer } from 'qrcode'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'

const world = new World()
beforeAll(() => world.openWithAccounts())
afterAll(() => world.close())

test.each([
  ['/g/abcd12', 'GroupDiscover'],
  ['/live/abcd12', 'LiveRoom'],
  ['/rp/abcd12', 'RpOpenByCode'],
  ['/hongbao/?code=AbCd12', 'ClaimHongbao'],
  ['/u/Bob_1', 'Profile'],
])('%s opens %s once for a guest', async (path, screen) => {
  const guest = await world.phone()
  await guest.open(path)
  await guest.get(`screen-${screen}`).waitFor()
  await guest.page.reload()
  // Waiting for the home screen first matters, because the count below doesn't wait and would be 0
  // on a page that is still loading.
  await guest.get('screen-home').waitFor()
  expect(await guest.page.getByTestId(`screen-${screen}`).count()).toBe(0)
  await guest.context.close()
})

test("a guest who signs up after a reload returns to the link's screen", async () => {
  const guest = await world.phone()
  await guest.open('/u/Bob_1')
  await guest.get('screen-Profile').waitFor()
  // The reload leaves the link's screen, so the Profile screen seen after signing up must come
  // from a remembered link.
  await guest.page.reload()
  await guest.signUp('carla@example.com', guest.get('home-sign-up'))
  await guest.get('screen-Profile').waitFor()
  await guest.context.close()
})

/** Scans a QR code from a picture, using the scanner of the home tab. */
async function scanPicture(phone: Phone, text: string) {
  await phone.get('top-scan').click()
  // The listener starts together with the tap; started afterwards, it could miss the event.
  const [chooser] = await Promise.all([phone.page.waitForEvent('filechooser'), phone.tap('Photos')])
  await chooser.setFiles({ name: 'code.png', mimeType: 'image/png', buffer: await toBuffer(text) })
  await phone.sheetsClosed()
}

test('a signed-in user can open links from the browser, QR codes, notifications and the inbox', async () => {
  const ann = await world.phoneOf('ann')

  // The link is opened before the session has been checked.
  const path = '/api/consumer/v1/consumer/auth/me'
  // Holding the session request keeps the app in its unchecked state. Waiting for that request
  // before the release proves that the link was open while the answer was still pending.
  await world.dev('fault', { path, hold: true })
  const sessionCheck = ann.page.waitForRequest(`**${path}`)
  await ann.open('/g/abcd12')
  await sessionCheck
  await world.release()
  await ann.get('screen-GroupDiscover').waitFor()
  await ann.page.goBack()

  const payee = '0x52908400098527886E0F7030069857D2E4169EE7'
  await scanPicture(
    ann,
    `ethereum:0xdAC17F958D2ee523a2206206994597C13D831ec7/transfer?address=${payee}`,
  )
  // The recipient must be the address parameter, not the token contract that comes first in the
  // code. Polling allows for the field being filled late.
  await expect.poll(() => ann.get('send-to').inputValue()).toBe(payee)
  await ann.page.goBack()
  await scanPicture(ann, `${world.origin}/u/Bob_1`)
  await ann.get('screen-Profile').waitFor()
  await ann.page.goBack()
  await scanPicture(ann, 'wc:abc@2?relay-protocol=irn&symKey=12')
  await ann.get('screen-WalletConnect').waitFor()
  await ann.page.goBack()
  // The path resembles a profile link, but the origin is foreign, so the app must refuse it.
  await scanPicture(ann, 'https://example.com/u/bob')
  await ann.sees('Not recognized')
  await ann.tap('OK')

  // The function runs inside the page and can't see variables of the test, so the payload is
  // passed as an argument.
  const tap = (data: object) =>
    ann.page.evaluate((payload) => {
      const push = window.__zelvianFake?.push as { tap(payload: object): void }
      push.tap(payload)
    }, data)
  // The sheet is left open on purpose: the notification must put the chat in front of it, and
  // going back must bring the sheet back.
  await ann.tap('More')
  await tap({ kind: 'im_message', convId: '7' })
  await ann.get('screen-ChatRoom').waitFor()
  await ann.button('Address Book').waitFor({ state: 'detached' })
  await ann.page.goBack()
  await ann.button('Address Book').waitFor()
  await ann.button('Close').click()
  await ann.sheetsClosed()

  // This link uses the app's own scheme instead of a web address, yet must reach the same screen
  // as /g/abcd12.
  const link = { box: 'notice', kind: 'news', title: 'Join us', linkUrl: 'zelvian://x/g/abcd12' }
  await world.dev('notice', { to: 'ann@example.com', notice: link })
  await ann.get('top-bell').click()
  await ann.tap('Join us')
  await ann.get('screen-GroupDiscover').waitFor()
  // The codes and names above don't exist, so requests may fail.
  expect(ann.errors.filter((error) => !/^Failed to load resource/.test(error))).toEqual([])
})
