/*
 * Covers the app's screens, its chat on a bad connection, voice messages and the app lock. The
 * tests build on each other: the first sets the banners that the last one uses to reach the
 * settings, and the voice test goes on in the chat that the message test leaves open.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { beforeAll, expect, test } from 'vitest'
import { bannersTo, routes } from '../routes'
import { isOn } from './ShadowTree'
import { callApi, signUp, startPhones } from './startPhones'

const { world, ann, bob, phones } = startPhones()
beforeAll(() => Promise.all(phones.map(signUp)))

test('every screen opens', async () => {
  const screens = Object.keys(routes)
  // One banner for each route gives the phones a way to every screen from home.
  await world.dev('set', { key: 'banners', value: bannersTo(world.origin, screens) })
  await Promise.all(
    phones.map(async (phone) => {
      await phone.restart()
      for (const [index, screen] of screens.entries()) {
        await phone.tap(`banner-${index + 1}`)
        await phone.sees(`screen-${screen}`)
      }
    }),
  )
})

test('a waiting message is sent as soon as the phone is online again', async () => {
  await Promise.all(
    phones.map(async (phone) => {
      const group = { type: 'group', title: 'Talk', joinMode: 'public', discoverable: false }
      const { convId } = await callApi(phone, 'im/v1/im/conversations', {
        ...group,
        token: null,
        memberUserIds: [],
      })
      const messages = 'im/v1/im/messages'
      // Writes through the service, past the app. The text is also the message's client ID, so use
      // a different text for each message in a chat.
      const send = (body: string) =>
        callApi(phone, messages, { convId, type: 'text', body, clientMsgId: body })
      // Sent before the restart, so that the chat has something to show once it is open.
      await send('Hi')
      await phone.restart({ tap: { kind: 'im_message', convId } })
      await phone.sees('Hi')
      await send('Are you there?')
      await phone.sees('Are you there?') // the socket is connected, which would also send the message

      // The order matters: the message is written offline, its request fails, and the app goes to
      // the background before the connection returns. With the timed retries paused, only the
      // return of the connection can send the message.
      phone.setOnline(false)
      await phone.type('chat-input', 'Hello')
      await phone.tap('Send')
      await phone.sees('Not sent yet')
      await sleep(1000) // until the request has failed
      phone.setAppState('background') // pauses the retries by time
      phone.setOnline(true)
      // Asks the service, since the phone shows the text even while it is unsent.
      const sent = async () => JSON.stringify(await callApi(phone, `${messages}?convId=${convId}`))
      await expect.poll(sent).toContain('Hello')
      // Back in the foreground for the next test, which continues in this chat.
      phone.setAppState('active')
    }),
  )
})

test('a new voice message leaves the recordings before it unchanged', async () => {
  await Promise.all(
    phones.map(async (phone) => {
      await phone.tap('Voice') // in the chat that is still open
      for (const count of [1, 2]) {
        await phone.hold('hold-to-talk')
        // Waits for the first recording before the second begins: the count must go from 1 to 2.
        await expect.poll(() => phone.recordings.length).toBe(count)
      }
    }),
  )
})

test('a required Android update appears on Android only, after the app is unlocked', async () => {
  // Relies on the banners from the first test, which are numbered from 1.
  const settings = Object.keys(routes).indexOf('Settings')
  await Promise.all(
    phones.map(async (phone) => {
      await phone.restart()
      await phone.tap(`banner-${settings + 1}`)
      await phone.tap('settings-app-lock')
      // The switch must be on before biometrics are made to fail, as the restart below needs an
      // active lock.
      await expect.poll(async () => isOn(await phone.sees('settings-app-lock'))).toBe(true)
      phone.device.passesBiometrics = false
    }),
  )
  const popup = { enabled: true, url: `${world.origin}/download`, force: true }
  // Only Android has an entry, so the other phone has no update to offer.
  const android = { url: popup.url, versionCode: 2, popup }
  await world.dev('set', { key: 'versionFile', value: { android } })
  // When an app is deleted, iOS keeps only its secure store.
  ann.device.storage = new Map([['vx_lang_mode', 'en']])
  await Promise.all(phones.map((phone) => phone.restart()))
  await Promise.all(phones.map((phone) => phone.sees('app-lock')))
  await sleep(3000) // the update check runs after less than 3 seconds
  // The wait before this line gives the update check time to run, so a missing prompt is due to
  // the lock.
  expect(bob.find('Update now')).toBeUndefined()

  // Both devices pass again before the unlock button is tapped.
  for (const phone of phones) phone.device.passesBiometrics = true
  await Promise.all(phones.map((phone) => phone.tap('app-unlock')))
  await bob.sees('Update now')
  await ann.sees('home-total')
  expect(ann.find('Update now')).toBeUndefined()

  // The cover must appear when the app leaves the foreground and disappear when it returns.
  ann.setAppState('background')
  await ann.sees('privacy-cover')
  ann.setAppState('active')
  await expect.poll(() => ann.find('privacy-cover')).toBeUndefined()
})
