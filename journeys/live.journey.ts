/*
 * Plays through live audio rooms with two phones, a host and a guest, and measures the sound that
 * really arrives. The tests share both phones and their rooms and must run in order: each starts
 * on the screen, seat and room the previous one left. Setup creates one room per user through the
 * API, joins both phones to the host's room and turns on the host's faked microphone. The later
 * tests end or replace these rooms, with the removal of the guest as the turning point.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { getSession } from './getSession'
import { Phone, World } from './harness'

const world = new World()
let host: Phone
let guest: Phone
/**
 * The host's room, which both phones join during setup.
 */
let code: string
/**
 * The guest's own room. The host uses it to try to join a second room, and it is ended through the
 * API later.
 */
let other: string

/** Creates a room as the phone's user. Returns its code. */
async function startRoom(phone: Phone, title: string): Promise<string> {
  const { callApi } = await getSession(phone)
  // The voice message test opens this group by its title.
  const group = { type: 'group', title: 'Friends', joinMode: 'apply', discoverable: false }
  await callApi('im/v1/im/conversations', {
    ...group,
    clientId: title,
    token: null,
    memberUserIds: [],
  })
  // With microphone approval on, the guest has to raise a hand before getting a seat.
  const plan = { title, micMode: 'approval', joinMode: 'public', autoPost: false }
  return (await callApi('live/v1/live/rooms', plan)).room.code
}

async function joinRoom(phone: Phone, roomCode: string) {
  await phone.open(`/live/${roomCode}`)
  // Only a visitor passes the page that introduces the room; the host goes straight to the
  // agreement.
  if (phone !== host) {
    await phone.sees(/^Evening talk\n.+ is live\n/)
    await phone.button('Join').click()
  }
  await phone.button('Agree and continue').click()
  await phone.sheetsClosed()
}

/**
 * Runs in the page: fakes a microphone with a steady tone after the first tap, and a screen to
 * share.
 */
function fakeMediaDevices() {
  // Browsers leave mediaDevices undefined on insecure pages, and an init script runs in every
  // document of the context.
  if (!navigator.mediaDevices) return
  const audio = new AudioContext()
  const sound = audio.createOscillator()
  const microphone = audio.createMediaStreamDestination()
  sound.connect(microphone)
  sound.start()
  // An audio context may stay suspended until the user interacts, so the tone needs a tap before
  // it can be heard.
  document.addEventListener('pointerup', () => void audio.resume())
  // Each caller gets a clone. If the app stops its tracks, the source stays alive for the next
  // request.
  navigator.mediaDevices.getUserMedia = async () => microphone.stream.clone()
  navigator.mediaDevices.getDisplayMedia = async () =>
    document.createElement('canvas').captureStream(5)
}

/** Returns the playback position of each audio stream, in seconds. */
const playbackTimes = (phone: Phone) =>
  phone.page.evaluate(() =>
    Array.from(document.querySelectorAll('video'), (video) => video.currentTime),
  )

/** Returns the volume of the loudest stream, from 0 to 128. */
const loudness = (phone: Phone) =>
  phone.page.evaluate(async () => {
    const audio = new AudioContext()
    const meters = Array.from(document.querySelectorAll('video'), ({ srcObject }) => {
      const meter = audio.createAnalyser()
      audio.createMediaStreamSource(srcObject as MediaStream).connect(meter)
      return meter
    })
    // Gives the analysers time to receive sound; read at once, they would report silence.
    await new Promise((resolve) => setTimeout(resolve, 300))
    const samples = new Uint8Array(1024)
    const loudest = meters.map((meter) => {
      meter.getByteTimeDomainData(samples)
      // Silence is 128 in this byte format, so a peak sample of 200 gives a loudness of 72.
      return Math.max(...samples) - 128
    })
    // Polling calls this function repeatedly, and contexts left open would pile up in the page.
    await audio.close()
    // Without any stream this is -Infinity, which simply counts as not audible.
    return Math.max(...loudest)
  })

async function sendMessage(phone: Phone, text: string) {
  await phone.get('room-input').fill(text)
  await phone.button('Send').click()
}

beforeAll(async () => {
  await world.openWithAccounts()
  host = await world.phoneOf('ann')
  guest = await world.phoneOf('bob')
  // Init scripts affect only pages loaded afterwards, so this must precede joinRoom. The guest
  // gets no fake, which the permission test relies on.
  await host.context.addInitScript(fakeMediaDevices)
  code = await startRoom(host, 'Evening talk')
  other = await startRoom(guest, 'Morning talk')
  await joinRoom(host, code)
  // The microphone is on before the guest arrives, so the first test can expect sound right away.
  await host.button('Microphone').click()
  await host.button('Got it, join mic').click()
  await joinRoom(guest, code)
})
afterAll(() => world.close())

test("a listener hears the host, and the host doesn't hear their own voice", async () => {
  // The list must have exactly one entry, so a duplicate stream fails as surely as a stalled one.
  await expect
    .poll(() => playbackTimes(guest))
    .toEqual([expect.toSatisfy((seconds) => seconds > 0)])
  expect(await playbackTimes(host)).toEqual([])
})

test('recording a voice message or joining another room mutes the microphone in this room', async () => {
  const isAudible = async () => (await loudness(guest)) > 20
  // Proves that the tone is heard first; otherwise the silence checked below would mean nothing.
  await expect.poll(isAudible).toBe(true)
  await host.button('Minimize').click()
  await host.get('tab-market').click()
  await host.tap('Chats')
  await host.tap('Friends')
  await host.button('Voice').click()
  const button = await host.page.getByText('Hold to talk').boundingBox()
  // Aims a little inside the label's top left corner. The button must stay pressed, because
  // releasing it ends the recording.
  await host.page.mouse.move((button?.x ?? 0) + 20, (button?.y ?? 0) + 8)
  await host.page.mouse.down()
  await host.sees(/Recording/)
  await expect.poll(isAudible).toBe(false)
  await host.page.mouse.up()
  await expect.poll(isAudible).toBe(true)

  await host.button('Back').click()
  await host.tap('Live')
  await host.get(`room-${other}`).click()
  // The prompt alone must already mute the running room. Cancelling it has to bring the sound
  // back.
  await host.sees('End live')
  await expect.poll(isAudible).toBe(false)
  await host.tap('Cancel')
  await expect.poll(isAudible).toBe(true)
  // Returns to the room, where the next test expects the host to be.
  await host.get('live-pill').getByText('Evening talk').click()
})

test('a listener receives messages, raises a hand and gets a seat', async () => {
  await host.sees('2 online')
  await sendMessage(host, 'Who wants to speak?')
  await guest.sees('Who wants to speak?')

  await guest.button('Raise hand').click()
  await host.button('Raised hands').click()
  await host.button('Accept').click()
  await guest.sees("You're on the mic")
  await host.sees('No requests')
  // Closes the list of requests, which would otherwise cover the room in later tests.
  await host.page.keyboard.press('Escape')
  await host.sheetsClosed()
})

test('without permission, the microphone stays off and the app says why', async () => {
  await guest.button('Turn on microphone').click()
  await guest.sees('Your microphone is still off')
  await guest.button('OK').click()
  // The button must not claim to be on after the failure, while the guest keeps the seat.
  expect(await guest.button('Microphone').getAttribute('aria-pressed')).toBe('false')
  await guest.button('Leave mic').waitFor()
})

test('a minimized room continues, and a tap on its pill reopens it', async () => {
  await guest.button('Minimize').click()
  await guest.get('live-pill').waitFor()
  // Sent while the guest's room is minimized, so seeing it after reopening shows that messages
  // kept arriving.
  await sendMessage(host, 'Still here?')
  await guest.get('live-pill').getByText('Evening talk').click()
  await guest.sees('Still here?')
  await guest.button('Leave mic').waitFor()
  // The count is polled because the pill may take a moment to disappear.
  await expect.poll(() => guest.page.getByTestId('live-pill').count()).toBe(0)
})

test('the room stays joined after a reload', async () => {
  await guest.page.reload()
  await guest.get('live-pill').getByText('Evening talk').click()
  await guest.sees('Still here?')
  await guest.button('Leave mic').waitFor()
})

test('secrets are hidden during screen sharing, in other windows too', async () => {
  await host.button('Share screen').click()
  await host.page.getByRole('checkbox').click()
  await host.button('Start sharing').click()
  await host.sheetsClosed()
  await guest.button('Watch').waitFor()
  await host.button('Minimize').click()
  await host.get('tab-home').click()
  await host.get('home-wallet').click()
  await host.button('Add Wallet').click()
  await host.sees('Hidden while you share your screen')
  await expect.poll(() => host.covers('secret-cover', 'onboarding-create')).toBe(true)
  // A second page in the same context shares the host's session and storage, like another window
  // of one browser.
  const otherWindow = new Phone(world, host.context, await host.context.newPage())
  await otherWindow.open()
  await otherWindow.get('home-wallet').click()
  await otherWindow.button('Add Wallet').click()
  await otherWindow.sees('Hidden while you share your screen')
  await host.button('Stop sharing').click()
  // Stopping in one window must uncover the secrets in both.
  await host.get('secret-cover').waitFor({ state: 'detached' })
  await otherWindow.get('secret-cover').waitFor({ state: 'detached' })
  await otherWindow.page.close()
  await guest.button('Watch').waitFor({ state: 'detached' })
  await host.button('Close').last().click()
  await host.sheetsClosed()
  // The host has to be back in the room, since the next test starts from its list of members.
  await host.get('live-pill').getByText('Evening talk').click()
})

test('a removed user cannot rejoin the room', async () => {
  await host.page.getByText('2 online').click()
  await host.button('Remove').click()
  // The first click opens a confirmation with a button of the same name, and the last match is the
  // one to press.
  await host.button('Remove').last().click()
  await guest.sees('You were removed from this room')
  await guest.tap('OK')
  await host.sees('1 online')
  expect(await guest.page.getByTestId('room-input').count()).toBe(0)
  // Checked before the link is opened again, so that errors caused by the refused entry don't
  // count.
  expect([...host.errors, ...guest.errors]).toEqual([])

  await guest.open(`/live/${code}`)
  await guest.sees(/The host removed you from this room/)
})

test('closing the pill asks the host for confirmation before the room ends', async () => {
  // Closes the member list left open by the previous test.
  await host.page.keyboard.press('Escape')
  await host.button('Minimize').click()
  const pill = host.get('live-pill')
  await pill.getByRole('button', { name: 'Close' }).click()
  // Cancelling must leave the room running, which the pill still being there shows.
  await host.tap('Cancel')
  await pill.getByText('Evening talk').waitFor()
  await pill.getByRole('button', { name: 'Close' }).click()
  await host.button('End live').click()
  await pill.waitFor({ state: 'detached' })
})

test('a link opens its room even if another room is minimized', async () => {
  // Ends the room from the setup, so the guest can host a new one.
  await (await getSession(guest)).callApi(`live/v1/live/rooms/${other}/end`, {})
  await host.open(`/live/${await startRoom(guest, 'Night talk')}`)
  await host.button('Join').click()
  await host.sees('2 online')
  // The host is still in the guest's room at this point, and the link must win over it.
  await host.open(`/live/${await startRoom(host, 'Late talk')}`)
  await host.sees('Late talk')
  await host.sees('Nobody here yet')
})

/** Set STARTS=10 to find rare failures. */
const STARTS = Number(process.env.STARTS ?? 3)

test("when others see the host's microphone as on, they hear it, even on a slow connection", async () => {
  // The server handles each request at once, but the app learns of it up to 1.5 seconds later. The
  // random delays also let responses arrive out of order.
  await host.context.route('**/api/live/**', async (route) => {
    const response = await route.fetch()
    await host.page.waitForTimeout(Math.random() * 1500)
    await route.fulfill({ response })
  })
  const { callApi } = await getSession(guest)
  // Gives undefined until the list contains the title, which the poll below waits for.
  const roomOf = async (title: string) => {
    const { rooms } = await callApi('live/v1/live/rooms')
    return rooms.find((room: { title: string }) => room.title === title)
  }
  // Every round replaces the room of the round before. The first one relies on the room the
  // previous test left running.
  for (let start = 1; start <= STARTS; start += 1) {
    const title = `Talk ${start}`
    await host.open()
    await host.get('live-pill').waitFor() // Only then does the app ask to end the room before.
    await host.get('tab-market').click()
    await host.tap('Live')
    await host.button('Go live').last().click()
    await host.get('room-title').fill(title)
    await host.button('Go live now').click()
    await host.button('End live').click() // ends the previous room
    await expect.poll(() => roomOf(title)).toBeDefined()

    const { code } = await roomOf(title)
    await guest.open(`/live/${code}`)
    await guest.get('room-input').click() // Browsers play no sound before the first tap.
    // Reads the state from the server through the guest's session, so it is what others are told,
    // not what the host's screen shows.
    const hostMicrophone = async () =>
      (await callApi(`live/v1/live/rooms/${code}`)).seats[0].micState
    // Turning on may be slow because of the delays, but once it is reported, the sound must follow
    // within three seconds.
    await expect.poll(hostMicrophone, { timeout: 20_000 }).toBe('on')
    await expect.poll(() => loudness(guest), { timeout: 3000 }).toBeGreaterThan(20)
  }
  // Some delayed responses may still be waiting, and their errors must not fail the finished test.
  await host.context.unrouteAll({ behavior: 'ignoreErrors' })
}, 300_000)
