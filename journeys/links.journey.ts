import { toBuffer } from 'qrcode'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'

const world = new World()
beforeAll(() => world.open())
afterAll(() => world.close())

test.each([
  ['/g/abcd12', 'GroupDiscover'],
  ['/live/abcd12', 'LiveRoom'],
  ['/rp/abcd12', 'RpOpenByCode'],
  ['/hongbao/?code=AbCd12', 'ClaimHongbao'],
  ['/u/Bob_1', 'Profile'],
])('%s opens %s for a guest, once', async (path, screen) => {
  const guest = await world.phone()
  await guest.open(path)
  await guest.get(`screen-${screen}`).waitFor()
  await guest.page.reload()
  await guest.get('screen-home').waitFor()
  expect(await guest.page.getByTestId(`screen-${screen}`).count()).toBe(0)
  await guest.context.close()
})

test('a guest who signs up after a restart goes on from the link', async () => {
  const guest = await world.phone()
  await guest.open('/u/Bob_1')
  await guest.get('screen-Profile').waitFor()
  await guest.page.reload()
  await guest.signUp('bob@example.com', guest.get('home-sign-up'))
  await guest.get('screen-Profile').waitFor()
  await guest.context.close()
})

/** Chooses a picture of a QR code in the scanner of the home tab. */
async function scanPicture(phone: Phone, text: string) {
  await phone.get('top-scan').click()
  const [chooser] = await Promise.all([phone.page.waitForEvent('filechooser'), phone.tap('Photos')])
  await chooser.setFiles({ name: 'code.png', mimeType: 'image/png', buffer: await toBuffer(text) })
  await phone.closed()
}

test('a signed-in user follows links from everywhere', async () => {
  const ann = await world.phone()
  await ann.signUp('ann@example.com')

  // The link is opened before the session has been checked.
  const path = '/api/consumer/v1/consumer/auth/me'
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
  await expect.poll(() => ann.get('send-to').inputValue()).toBe(payee)
  await ann.page.goBack()
  await scanPicture(ann, `${world.origin}/u/Bob_1`)
  await ann.get('screen-Profile').waitFor()
  await ann.page.goBack()
  await scanPicture(ann, 'wc:abc@2?relay-protocol=irn&symKey=12')
  await ann.get('screen-WalletConnect').waitFor()
  await ann.page.goBack()
  await scanPicture(ann, 'https://example.com/u/bob')
  await ann.sees('Not recognized')
  await ann.tap('OK')

  const tap = (data: object) =>
    ann.page.evaluate((payload) => {
      const push = window.__zelvianFake?.push as { tap(payload: object): void }
      push.tap(payload)
    }, data)
  await ann.tap('More')
  await tap({ kind: 'im_message', convId: '7' })
  await ann.get('screen-ChatRoom').waitFor()
  await ann.button('Address Book').waitFor({ state: 'detached' })
  await ann.page.goBack()
  await ann.button('Address Book').waitFor()
  await ann.button('Close').click()
  await ann.closed()

  const link = { box: 'notice', kind: 'news', title: 'Join us', linkUrl: 'zelvian://x/g/abcd12' }
  await world.dev('notice', { to: 'ann@example.com', notice: link })
  await ann.get('top-bell').click()
  await ann.tap('Join us')
  await ann.get('screen-GroupDiscover').waitFor()
  // Nobody stands behind the codes and names above, and the service may say so.
  expect(ann.complaints.filter((one) => !/^Failed to load resource/.test(one))).toEqual([])
})
