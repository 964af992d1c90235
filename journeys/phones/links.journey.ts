/*
 * Checks where the app goes when a notification or a link is tapped, and what remains of an open
 * sheet or keyboard. Both phones sign up once and keep their accounts for all tests, and each test
 * restarts the phones it needs to begin from a known screen.
 */
import { beforeAll, expect, test } from 'vitest'
import { callApi, signUp, startPhones } from './startPhones'

const { world, ann, bob, phones } = startPhones()
beforeAll(() => Promise.all(phones.map(signUp)))

test('a tapped notification opens its chat once, also if it starts the app', async () => {
  const { user } = await callApi(bob, 'consumer/v1/consumer/auth/me')
  const { convId } = await callApi(ann, 'im/v1/im/conversations', {
    type: 'single',
    peerUserId: user.id,
  })
  const tap = { kind: 'im_message', convId }
  // Both apps start from the tap. Ann can type into the chat at once only if the tap has led
  // there.
  await Promise.all([ann.restart({ tap }), bob.restart({ tap })])
  await ann.type('chat-input', 'Hello Bob')
  await ann.tap('Send')
  await bob.sees('Hello Bob')

  // The same tap is delivered again. Bob must land on the home screen, so the app has to remember
  // across restarts which tap it has handled.
  await bob.restart({ tap })
  await bob.sees('home-total')
  expect(bob.text()).not.toContain('Hello Bob')
})

test('a link opens its screen every time it is tapped', async () => {
  const url = `${world.origin}/g/abcd12`
  // Each phone gets the same link twice, because a link, unlike a notification, must work again.
  for (const phone of [...phones, ...phones]) {
    await phone.restart({ url })
    await phone.sees('screen-GroupDiscover')
  }
  bob.reopen(`${world.origin}/rp/abcd12`)
  await bob.sees('screen-RpOpenByCode')
})

test('a tapped link opens above an open sheet, and Back returns to the sheet and its text', async () => {
  for (const phone of phones) {
    await phone.restart()
    await phone.tap('home-send')
    await phone.tap('pick-network')
    await phone.type('Search networks or coins', 'sol')
    phone.emit('url', { url: `${world.origin}/g/abcd12` })
    await phone.sees('screen-GroupDiscover')
    // The sheet must be gone from the screen, not just covered, and yet come back with its text.
    await expect.poll(() => phone.find('Select network')).toBeUndefined()
    await phone.tap('Back')
    expect((await phone.sees('Search networks or coins')).props.text).toBe('sol')
  }
})

test('a closed keyboard leaves no padding', async () => {
  for (const phone of phones) {
    await phone.restart()
    await phone.tap('home-send')
    const keyboardPadding = async () => (await phone.sees('screen-Send')).props.paddingBottom
    const { width, height } = phone.screen
    const keyboard = (name: string, screenY: number) => {
      const endCoordinates = { screenX: 0, screenY, width, height: height - screenY }
      // Both events are sent, so it does not matter which of them the app listens to.
      for (const when of ['Will', 'Did']) phone.emit(`keyboard${when}${name}`, { endCoordinates })
    }
    keyboard('Show', 508)
    await expect.poll(keyboardPadding).toBeGreaterThan(200)
    // Android measures the height without the system bars.
    keyboard('Hide', phone.os === 'ios' ? height : height - phone.insets.top - phone.insets.bottom)
    await expect.poll(keyboardPadding).toBe(0)
  }
})
