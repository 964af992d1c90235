import { afterAll, beforeAll, expect, test } from 'vitest'
import { Phone, World } from './harness'
import { signedIn } from './signedIn'

const world = new World()
let host: Phone
let guest: Phone
let code: string
let other: string

/** Opens a room in the name of who is signed in on the phone; answers its code. */
async function startRoom(phone: Phone, title: string): Promise<string> {
  const { ask } = await signedIn(phone)
  const group = { type: 'group', title: 'Friends', joinMode: 'apply', discoverable: false }
  await ask('im/v1/im/conversations', { ...group, clientId: title, token: null, memberUserIds: [] })
  const plan = { title, micMode: 'approval', joinMode: 'public', autoPost: false }
  return (await ask('live/v1/live/rooms', plan)).room.code
}

async function enter(phone: Phone, code: string) {
  await phone.open(`/live/${code}`)
  if (phone !== host) {
    await phone.sees(/^Evening talk\n.+ is live\n/)
    await phone.button('Join').click()
  }
  await phone.button('Agree and continue').click()
  await phone.closed()
}

/** Runs in the page: a microphone that hums, from the first tap on, and a screen to share. */
function pretendDevices() {
  if (!navigator.mediaDevices) return
  const audio = new AudioContext()
  const sound = audio.createOscillator()
  const microphone = audio.createMediaStreamDestination()
  sound.connect(microphone)
  sound.start()
  document.addEventListener('pointerup', () => void audio.resume())
  navigator.mediaDevices.getUserMedia = async () => microphone.stream.clone()
  navigator.mediaDevices.getDisplayMedia = async () =>
    document.createElement('canvas').captureStream(5)
}

/** For how long each voice has been playing. */
const voices = (phone: Phone) =>
  phone.page.evaluate(() =>
    Array.from(document.querySelectorAll('video'), (one) => one.currentTime),
  )

/** How loud the voices are, 0 to 128. */
const loudness = (phone: Phone) =>
  phone.page.evaluate(async () => {
    const audio = new AudioContext()
    const meters = Array.from(document.querySelectorAll('video'), ({ srcObject }) => {
      const meter = audio.createAnalyser()
      audio.createMediaStreamSource(srcObject as MediaStream).connect(meter)
      return meter
    })
    await new Promise((resolve) => setTimeout(resolve, 300))
    const samples = new Uint8Array(1024)
    const loudest = meters.map((meter) => {
      meter.getByteTimeDomainData(samples)
      return Math.max(...samples) - 128
    })
    await audio.close()
    return Math.max(...loudest)
  })

async function say(phone: Phone, words: string) {
  await phone.get('room-input').fill(words)
  await phone.button('Send').click()
}

beforeAll(async () => {
  await world.open()
  host = await world.phone()
  guest = await world.phone()
  await host.signUp('host@example.org')
  await guest.signUp('guest@example.org')
  await host.context.addInitScript(pretendDevices)
  code = await startRoom(host, 'Evening talk')
  other = await startRoom(guest, 'Morning talk')
  await enter(host, code)
  await host.button('Microphone').click()
  await host.button('Got it, join mic').click()
  await enter(guest, code)
})
afterAll(() => world.close())

test('a listener hears the host, and nobody hears themselves', async () => {
  await expect.poll(() => voices(guest)).toEqual([expect.toSatisfy((seconds) => seconds > 0)])
  expect(await voices(host)).toEqual([])
})

test('whoever records a message, or knocks at another room, is not heard in this one', async () => {
  const isHeard = async () => (await loudness(guest)) > 20
  await expect.poll(isHeard).toBe(true)
  await host.button('Minimize').click()
  await host.get('tab-market').click()
  await host.tap('Chats')
  await host.tap('Friends')
  await host.button('Voice').click()
  const button = await host.page.getByText('Hold to talk').boundingBox()
  await host.page.mouse.move((button?.x ?? 0) + 20, (button?.y ?? 0) + 8)
  await host.page.mouse.down()
  await host.sees(/Recording/)
  await expect.poll(isHeard).toBe(false)
  await host.page.mouse.up()
  await expect.poll(isHeard).toBe(true)

  await host.button('Back').click()
  await host.tap('Live')
  await host.get(`room-${other}`).click()
  await host.sees('End live')
  await expect.poll(isHeard).toBe(false)
  await host.tap('Cancel')
  await expect.poll(isHeard).toBe(true)
  await host.get('live-pill').getByText('Evening talk').click()
})

test('a listener hears of a message, raises a hand and gets a seat', async () => {
  await host.sees('2 online')
  await say(host, 'Who wants to speak?')
  await guest.sees('Who wants to speak?')

  await guest.button('Raise hand').click()
  await host.button('Raised hands').click()
  await host.button('Accept').click()
  await guest.sees("You're on the mic")
  await host.sees('No requests')
  await host.page.keyboard.press('Escape')
  await host.closed()
})

test('a microphone that is not allowed is off, and says why', async () => {
  await guest.button('Turn on microphone').click()
  await guest.sees('Your microphone is still off')
  await guest.button('OK').click()
  expect(await guest.button('Microphone').getAttribute('aria-pressed')).toBe('false')
  await guest.button('Leave mic').waitFor()
})

test('the room goes on behind the pill, which leads back to it', async () => {
  await guest.button('Minimize').click()
  await guest.get('live-pill').waitFor()
  await say(host, 'Still here?')
  await guest.get('live-pill').getByText('Evening talk').click()
  await guest.sees('Still here?')
  await guest.button('Leave mic').waitFor()
  await expect.poll(() => guest.page.getByTestId('live-pill').count()).toBe(0)
})

test('the room stays held when the page is loaded anew', async () => {
  await guest.page.reload()
  await guest.get('live-pill').getByText('Evening talk').click()
  await guest.sees('Still here?')
  await guest.button('Leave mic').waitFor()
})

test('secrets are covered while the screen is shared', async () => {
  await host.button('Share screen').click()
  await host.page.getByRole('checkbox').click()
  await host.button('Start sharing').click()
  await host.closed()
  await guest.button('Watch').waitFor()
  await host.button('Minimize').click()
  await host.get('tab-home').click()
  await host.get('home-wallet').click()
  await host.button('Add Wallet').click()
  await host.sees('Hidden while you share your screen')
  await expect.poll(() => host.covers('secret-cover', 'onboarding-create')).toBe(true)
  const second = new Phone(world, host.context, await host.context.newPage())
  await second.open()
  await second.get('home-wallet').click()
  await second.button('Add Wallet').click()
  await second.sees('Hidden while you share your screen')
  await host.button('Stop sharing').click()
  await host.get('secret-cover').waitFor({ state: 'detached' })
  await second.get('secret-cover').waitFor({ state: 'detached' })
  await second.page.close()
  await guest.button('Watch').waitFor({ state: 'detached' })
  await host.button('Close').last().click()
  await host.closed()
  await host.get('live-pill').getByText('Evening talk').click()
})

test('who is removed is out, and stays out', async () => {
  await host.page.getByText('2 online').click()
  await host.button('Remove').click()
  await host.button('Remove').last().click()
  await guest.sees('You were removed from this room')
  await guest.tap('OK')
  await host.sees('1 online')
  expect(await guest.page.getByTestId('room-input').count()).toBe(0)
  expect([...host.complaints, ...guest.complaints]).toEqual([])

  await guest.open(`/live/${code}`)
  await guest.sees(/The host removed you from this room/)
})

test('a host who closes the room from elsewhere is asked before it ends', async () => {
  await host.page.keyboard.press('Escape')
  await host.button('Minimize').click()
  const pill = host.get('live-pill')
  await pill.getByRole('button', { name: 'Close' }).click()
  await host.tap('Cancel')
  await pill.getByText('Evening talk').waitFor()
  await pill.getByRole('button', { name: 'Close' }).click()
  await host.button('End live').click()
  await pill.waitFor({ state: 'detached' })
})

test('a link leads into its room, also from another one that was held', async () => {
  await (await signedIn(guest)).ask(`live/v1/live/rooms/${other}/end`, {})
  await host.open(`/live/${await startRoom(guest, 'Night talk')}`)
  await host.button('Join').click()
  await host.sees('2 online')
  await host.open(`/live/${await startRoom(host, 'Late talk')}`)
  await host.sees('Late talk')
  await host.sees('Nobody here yet')
})

/** STARTS=10 finds rarer failures. */
const STARTS = Number(process.env.STARTS ?? 3)

test('a host is heard as soon as the microphone looks open to others, also on a slow line', async () => {
  await host.context.route('**/api/live/**', async (route) => {
    const response = await route.fetch()
    await host.page.waitForTimeout(Math.random() * 1500)
    await route.fulfill({ response })
  })
  const { ask } = await signedIn(guest)
  const roomOf = async (title: string) => {
    const { rooms } = await ask('live/v1/live/rooms')
    return rooms.find((room: { title: string }) => room.title === title)
  }
  for (let start = 1; start <= STARTS; start += 1) {
    const title = `Talk ${start}`
    await host.open()
    await host.get('tab-market').click()
    await host.tap('Live')
    await host.button('Go live').last().click()
    await host.get('room-title').fill(title)
    await host.button('Go live now').click()
    await host.button('End live').click() // the room before
    await expect.poll(() => roomOf(title)).toBeDefined()

    const { code } = await roomOf(title)
    await guest.open(`/live/${code}`)
    await guest.get('room-input').click() // Browsers play no sound before the first tap.
    const hostMicrophone = async () => (await ask(`live/v1/live/rooms/${code}`)).seats[0].micState
    await expect.poll(hostMicrophone, { timeout: 20_000 }).toBe('on')
    await expect.poll(() => loudness(guest), { timeout: 3000 }).toBeGreaterThan(20)
  }
  await host.context.unrouteAll({ behavior: 'ignoreErrors' })
}, 300_000)
