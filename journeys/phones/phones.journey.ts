/*
 * Leads an iPhone and an Android phone through the whole app against one service. The tests share
 * the world, the accounts and the banners: the first one signs both phones up, and later ones
 * restart the phones and go on with what is there, so their order matters. After each test,
 * neither phone may have a complaint. The last tests only run the Hermes compiler on the app's
 * script and need no phone.
 */
import { execFile } from 'node:child_process'
import { once } from 'node:events'
import { rmSync } from 'node:fs'
import { createServer, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { promisify } from 'node:util'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { World } from '../harness'
import { bannersTo, routes } from '../routes'
import { NativePhone, scriptFile } from './NativePhone'
import { isOn } from './ShadowTree'

const world = new World()
const ann = new NativePhone(world, 'ios')
const bob = new NativePhone(world, 'android')

const phones = [ann, bob]

beforeAll(async () => {
  await world.open()
  // Phones bring the pages that hold the keys along: the service's own could have been changed.
  await world.dev('fault', { path: '/vessik-*', status: 500, times: 1000 })
})
// Covers only the two shared phones. A phone that a test creates for itself may complain without
// failing here.
afterEach(() => expect(phones.flatMap(({ complaints }) => complaints)).toEqual([]))
afterAll(async () => {
  await Promise.all(phones.map((phone) => phone.end()))
  await world.close()
})

/**
 * Expects a phone that has not been started. It ends on the home screen with the recovery code
 * confirmed.
 */
async function signUp(phone: NativePhone, email: string) {
  phone.start()
  await phone.tap('home-sign-up')
  await phone.type('proof-email', email)
  // The same sheet takes and shows recovery phrases.
  expect(phone.canBeCaptured('proof-email')).toBe(false)
  await phone.tap('proof-send')
  await phone.sees('proof-code')
  // The code comes from the world instead of a mailbox, so each phone needs an email address of
  // its own.
  await phone.type('proof-code', await world.codeFor(email))
  await phone.sees('recovery-code')
  expect(phone.canBeCaptured('recovery-code')).toBe(false)
  await sleep(3000) // by then the app would have asked for leave to notify
  await phone.tap('recovery-done')
  await expect.poll(() => phone.canBeCaptured('home-total')).toBe(true)
}

/**
 * Starts on the home screen and returns there, so that `pay` can follow directly.
 */
async function addressOf(phone: NativePhone) {
  await phone.tap('home-receive')
  const address = await phone.reads('receive-address')
  await phone.tap('Back')
  return address
}

async function pay(phone: NativePhone, address = '') {
  await phone.tap('home-send')
  await phone.type('send-to', address)
  await phone.type('send-amount', '0.1')
  await phone.tap('Review transfer')
  const confirm = phone.os === 'ios' ? 'Confirm with Face ID' : 'Confirm with screen lock'
  // The first confirmation is refused on purpose. The sheet must stay usable, because the second
  // tap goes to the same button without filling in the form again.
  phone.device.knowsFinger = false
  await phone.tap(confirm)
  await phone.sees('You cancelled this')
  phone.device.knowsFinger = true
  await phone.tap(confirm)
  await phone.sees('tx-confirmed')
}

/** Calls the service in the name of who is signed in on a phone. */
async function ask(phone: NativePhone, path: string, body?: object) {
  // Without a body this is a GET. `JSON.stringify(undefined)` gives undefined, so no body is sent,
  // which `fetch` would reject for a GET. The status is not checked: an error answer is returned
  // like any other JSON.
  const answer = await fetch(`${world.origin}/api/${path}`, {
    method: body ? 'POST' : 'GET',
    headers: {
      'content-type': 'application/json',
      authorization: `Bearer ${phone.device.secrets.get('vx_consumer_token')}`,
    },
    body: JSON.stringify(body),
  })
  return answer.json()
}

test('whoever signs up gets the recovery code to see, and nobody a picture of it', async () => {
  await Promise.all([signUp(ann, 'ann@example.com'), signUp(bob, 'bob@example.com')])
})

test('after a restart the wallet is there and pays', async () => {
  await Promise.all([ann.restart(), bob.restart()])
  // Both addresses must be known before the payments start, as each phone pays to the other.
  const [toAnn, toBob] = await Promise.all([ann, bob].map(addressOf))
  await Promise.all([pay(ann, toBob), pay(bob, toAnn)])
})

test('a wallet with a recovery phrase is made on the phone alone', async () => {
  await Promise.all(
    phones.map(async (phone) => {
      await phone.restart()
      await phone.tap('home-wallet')
      await phone.tap('Add Wallet')
      await phone.tap('Use a recovery phrase or private key')
      await phone.tap('keys-create')
      await phone.sees('Back up your recovery phrase')
    }),
  )
})

test('a notification leads into its chat, also when it starts the app, and only once', async () => {
  // Ann needs Bob's user ID to open a chat with him, and only his own session can ask for it here.
  const { user } = await ask(bob, 'consumer/v1/consumer/auth/me')
  const { convId } = await ask(ann, 'im/v1/im/conversations', {
    type: 'single',
    peerUserId: user.id,
  })
  const tap = { kind: 'im_message', convId }
  await Promise.all([ann.restart({ tap }), bob.restart({ tap })])
  await ann.type('chat-input', 'Hello Bob')
  await ann.tap('Send')
  // Bob's app was started by the tap as well, so he sees the message without opening the chat
  // himself.
  await bob.sees('Hello Bob')

  // The second start with the same tap must end on the home screen, which shows that the app keeps
  // track of handled taps beyond a restart.
  await bob.restart({ tap })
  await bob.sees('home-total')
  expect(bob.text()).not.toContain('Hello Bob')
})

test('a link opens the app where it leads, at every tap', async () => {
  const url = `${world.origin}/g/abcd12`
  // Two rounds over both phones: the second start with the same link must lead to the screen
  // again.
  for (const phone of [...phones, ...phones]) {
    await phone.restart({ url })
    await phone.sees('screen-GroupDiscover')
  }
  // Here the link reaches an app that is already running, unlike the starts above.
  bob.reopen(`${world.origin}/rp/abcd12`)
  await bob.sees('screen-RpOpenByCode')
})

test('what is tapped shows above an open sheet, which is there again with its words on the way back', async () => {
  for (const phone of phones) {
    await phone.restart()
    await phone.tap('home-send')
    await phone.tap('pick-network')
    await phone.type('Search networks or coins', 'sol')
    // Sent as an event to the running app, since a restart would close the sheet.
    phone.emit('url', { url: `${world.origin}/g/abcd12` })
    await phone.sees('screen-GroupDiscover')
    // Waits until the sheet is really away. Otherwise the check after Back could pass on a sheet
    // that never left.
    await expect.poll(() => phone.find('Select network')).toBeUndefined()
    await phone.tap('Back')
    expect((await phone.sees('Search networks or coins')).props.text).toBe('sol')
  }
})

test('the keyboard leaves nothing of its room behind', async () => {
  for (const phone of phones) {
    await phone.restart()
    await phone.tap('home-send')
    const room = async () => (await phone.sees('screen-Send')).props.paddingBottom
    const { width, height } = phone.screen
    const keyboard = (name: string, screenY: number) => {
      // The height follows from the top edge. On a screen 844 high, a top edge of 508 would make a
      // keyboard of 336, and a top edge of 844 one of 0.
      const endCoordinates = { screenX: 0, screenY, width, height: height - screenY }
      for (const when of ['Will', 'Did']) phone.emit(`keyboard${when}${name}`, { endCoordinates })
    }
    keyboard('Show', 508)
    await expect.poll(room).toBeGreaterThan(200)
    // Android counts without the system's bars.
    keyboard('Hide', phone.os === 'ios' ? height : height - phone.insets.top - phone.insets.bottom)
    await expect.poll(room).toBe(0)
  }
})

test('whoever has too old a web view is told so before they sign up', async () => {
  // This phone is kept out of `phones`, because its complaint is expected and would fail the check
  // after each test.
  const dave = new NativePhone(world, 'android')
  // The user agent must be set before the app starts.
  dave.device.userAgent = 'Mozilla/5.0 (Linux; Android 7.0) Chrome/89.0.4389.90'
  dave.start()
  await dave.tap('home-sign-up')
  await expect.poll(() => dave.complaints.join()).toContain('Android System WebView')
  await dave.end()
})

test('the browser names the site that shows, not where its page wants to go', async () => {
  // The page first tries to leave for `/nowhere`. Half a second later, if it still runs, it asks
  // its own site for `/stayed` and goes to the address in the answer.
  const pageFor = (next: string) => `<script>
    location = '${next}/nowhere'
    setTimeout(async () => {
      location = await (await fetch('/stayed')).text()
    }, 500)
  </script>`
  // Holds the open answers to `/stayed`. Each one proves that a page is still there, and the page
  // waits until the test answers.
  const stayed: ServerResponse[] = []
  const site = createServer(({ url }, answer) => {
    // `next` is assigned further down. That works because no page is requested before the banner
    // exists.
    if (url === '/stayed') stayed.push(answer)
    else answer.end(pageFor(next))
  })
  /** It runs no script that could tell of it, and never ends. */
  const silent = createServer(({ url }, answer) => {
    // A 204 answer has no content, so the browser stays on the page it shows.
    if (url === '/nowhere') return void answer.writeHead(204).end()
    answer.writeHead(200, { 'content-type': 'text/html', 'content-security-policy': 'sandbox' })
    answer.write('Sign in')
  })
  const addressOf = async (server: Server) => {
    // Port 0 lets the system choose a free port, which is known only once the server listens.
    await once(server.listen(0, '127.0.0.1'), 'listening')
    return `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  }
  const address = await addressOf(site)
  const next = await addressOf(silent)
  const banner = { id: 1, imageUrl: '', linkType: 'dapp', linkValue: address }
  await world.dev('set', { key: 'banners', value: [banner] })
  for (const phone of phones) {
    await phone.restart()
    await phone.tap('banner-1')
    await phone.tap('Open anyway')
  }
  // One request per phone: both pages have tried to leave and are still showing.
  await expect.poll(() => stayed.length).toBe(phones.length)
  for (const phone of phones) await phone.sees(address)

  // Now the pages really move to the silent site, and the browser must stop naming the first one.
  for (const answer of stayed) answer.end(next)
  for (const phone of phones) await expect.poll(() => phone.text()).not.toContain(address)
  // The silent site never ends its pages, so `close` alone would leave their connections open.
  silent.closeAllConnections()
  for (const server of [site, silent]) server.close()
})

test('every screen opens', async () => {
  // Replaces the banner of the test before with one for each screen. The update test below still
  // uses these.
  const screens = Object.keys(routes)
  await world.dev('set', { key: 'banners', value: bannersTo(world.origin, screens) })
  await Promise.all(
    phones.map(async (phone) => {
      await phone.restart()
      for (const [index, screen] of screens.entries()) {
        // Banners count from 1, the index from 0. Nothing goes back in between, so the next banner
        // must be reachable while a screen is open.
        await phone.tap(`banner-${index + 1}`)
        await phone.sees(`screen-${screen}`)
      }
    }),
  )
})

test('an update for Android that cannot be put off locks no iPhone, and shows only its owner', async () => {
  // Finds the banner by position: if Settings were third, its index would be 2 and its banner
  // `banner-3`.
  const settings = Object.keys(routes).indexOf('Settings')
  await Promise.all(
    phones.map(async (phone) => {
      await phone.restart()
      await phone.tap(`banner-${settings + 1}`)
      await phone.tap('settings-app-lock')
      await expect.poll(async () => isOn(await phone.sees('settings-app-lock'))).toBe(true)
      // Changed only after the lock is on. From here on the app stays locked after a restart.
      phone.device.knowsFinger = false
    }),
  )
  // The file has an entry for Android only, which is why the iPhone must not show the update.
  const popup = { enabled: true, url: `${world.origin}/download`, force: true }
  const android = { url: popup.url, versionCode: 2, popup }
  await world.dev('set', { key: 'versionFile', value: { android } })
  // An iPhone keeps its secrets when the app is deleted, and nothing else.
  ann.device.storage = new Map([['vx_lang_mode', 'en']])
  // The restart makes both apps read the new version file and the changed device state.
  await Promise.all(phones.map((phone) => phone.restart()))
  await Promise.all(phones.map((phone) => phone.sees('app-lock')))
  await sleep(3000) // by then the app asks
  // Bob's app has had time to find the update, but must not show it above the lock.
  expect(bob.find('Update now')).toBeUndefined()

  for (const phone of phones) phone.device.knowsFinger = true
  await Promise.all(phones.map((phone) => phone.tap('app-unlock')))
  await bob.sees('Update now')
  await ann.sees('home-total')
  expect(ann.find('Update now')).toBeUndefined()

  ann.turnTo('background')
  await ann.sees('privacy-cover')
  ann.turnTo('active')
  await expect.poll(() => ann.find('privacy-cover')).toBeUndefined()
})

const compiler = promisify(execFile)
/**
 * Folders of the compiler by Node's platform name. Any other platform uses the Linux one.
 */
const folders: Record<string, string> = { darwin: 'osx-bin', win32: 'win64-bin' }

test.each(['android', 'ios'] as const)(
  'the compiler of the phones takes the %s app',
  async (os) => {
    // The process ID keeps runs at the same time from writing to one file.
    const out = join(tmpdir(), `zelvian-${os}-${process.pid}.hbc`)
    const args = ['-emit-binary', '-O0', '-w', '-out', out, scriptFile(os)]
    // There is no `expect`: the promise rejects if the compiler exits with an error, and that
    // fails the test. The path is relative, so the tests must run from the folder that holds
    // `node_modules`.
    await compiler(
      join(
        'node_modules/hermes-compiler/hermesc',
        folders[process.platform] ?? 'linux64-bin',
        'hermesc',
      ),
      args,
    )
    rmSync(out)
  },
)
