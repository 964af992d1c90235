/*
 * Drives the voice engine against a fake SDK and checks the calls it makes and the results it
 * reports. A proxy writes each SDK call to one shared log as text, and a test compares that text,
 * in order, with what it expects. Reading the log also empties it, so each check covers only the
 * calls since the last read. Signals in the other direction, such as joins and volumes, are sent
 * by calling the handlers captured when the engine creates its SDK object.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { wait } from '../../platform/durations'
import type { Rtc, RtcEvents, ScreenPublishArgs } from '../../platform/rtc.types'
import { createVoiceEngine, SCREEN_UID_MIN } from './voiceEngine'

const log: string[] = []
let events: RtcEvents
/** The user's answer to the permission request. */
let microphone = Promise.resolve(true)

/** Logs every call with its arguments. */
const sdk = new Proxy({} as Rtc, {
  // Any property name yields a logging function, even `then`, so a promise resolved with this
  // object would never settle.
  get:
    (_, name: string) =>
    (...args: unknown[]) => {
      log.push([name, ...args.map((value) => JSON.stringify(value))].join(' '))
      if (name === 'startScreen') return Promise.resolve(true)
      // A player is the same proxy, so its calls land in the same log.
      return name === 'createPlayer' ? sdk : undefined
    },
})
// Vitest hoists this above the imports, so `sdk` and `microphone` may be read only inside the
// functions, which run later. That also lets a test swap the permission promise.
vi.mock('../../platform/rtc', () => ({
  askMicrophone: () => microphone,
  createRtc: (_appId: string, args: RtcEvents) => {
    events = args
    return sdk
  },
}))

let voice: ReturnType<typeof createVoiceEngine>
const take = () => log.splice(0)
const SCREEN = SCREEN_UID_MIN + 7

const access = { appId: 'app', token: 'token', uid: 7 }

function delayPermission() {
  let answer = (_isAllowed: boolean) => {}
  microphone = new Promise((resolve) => {
    answer = resolve
  })
  // The promise runs its callback at once, so `answer` is already the real resolver here.
  return answer
}

// Restores the permission, which a test may have left denied or pending, and drops the calls
// logged while joining.
beforeEach(async () => {
  microphone = Promise.resolve(true)
  voice = createVoiceEngine()
  await voice.join({ ...access, channel: 'room' })
  take()
})

describe('the microphone', () => {
  const settled = () => wait(0)

  test('opens only after a speaker has switched it on', async () => {
    voice.setSilent('listener', false)
    await settled()
    expect(take()).toEqual([])
    voice.setSilent('off', false)
    await settled()
    expect(take()).toEqual(['setMicrophone "open"'])
    voice.setSilent('off', true)
    voice.setSilent('listener', true)
    voice.setSilent('off', false)
    await settled()
    // Being off only silences the open microphone, while losing the seat closes it. Switching on
    // again as a listener adds no call.
    expect(take()).toEqual(['setMicrophone "silent"', 'setMicrophone "closed"'])
  })

  test('is silent while a voice message is recorded', async () => {
    voice.setSilent('listener', false)
    voice.setSilent('off', false)
    await settled()
    take()
    voice.setSilent('recording', true)
    voice.setSilent('off', true)
    voice.setSilent('off', false)
    // Recording already keeps it silent, so switching off and on meanwhile logs nothing more.
    expect(take()).toEqual(['setMicrophone "silent"'])
    voice.setSilent('recording', false)
    expect(take()).toEqual(['setMicrophone "open"'])
  })

  test.each<[string, () => void]>([
    ['switched off', () => voice.setSilent('off', true)],
    ['without a seat', () => voice.setSilent('listener', true)],
    ['recording a message', () => voice.setSilent('recording', true)],
    ['gone', () => voice.destroy()],
  ])('stays closed for who is %s when the answer to its question comes', async (_, change) => {
    const answer = delayPermission()
    voice.setSilent('listener', false)
    voice.setSilent('off', false)
    // Lets the engine reach the pending question, so that the change comes before the answer.
    await settled()
    change()
    answer(true)
    await settled()
    expect(take()).not.toContain('setMicrophone "open"')
  })

  test('reports why it stays closed, and asks again the next time', async () => {
    const failures: string[] = []
    voice.onMicFailure((failure) => failures.push(failure))
    microphone = Promise.resolve(false)
    voice.setSilent('listener', false)
    voice.setSilent('off', false)
    await settled()
    expect([failures, take()]).toEqual([['denied'], []])
    microphone = Promise.resolve(true)
    // Repeats the value already set: after a refusal even this must ask again.
    voice.setSilent('off', false)
    await settled()
    expect(take()).toEqual(['setMicrophone "open"'])
  })
})

test('reports who speaks, including the user', () => {
  const speakers: number[][] = []
  voice.onVolume((uids) => speakers.push(uids))
  const loud = (uid: number, volume: number) => ({ uid, volume })
  events.onVolume([loud(0, 40), loud(7, 40), loud(8, 5), loud(9, 6)])
  events.onVolume([])
  // Uids 0 and 7 give a single 7, the user's own uid; volume 5 is too quiet and 6 is enough.
  expect(speakers).toEqual([[7, 9], []])
})

const muted = (on: boolean) => [
  `muteRemoteVideo ${SCREEN} ${on}`,
  `muteRemoteAudio ${SCREEN} ${on}`,
]

test('a shared screen is received only while it is watched', () => {
  events.onJoined(8)
  events.onJoined(SCREEN)
  expect(take()).toEqual(muted(true))
  voice.watchScreen(SCREEN, true)
  expect(take()).toEqual(muted(false))
  voice.watchScreen(SCREEN, true)
  // Two watchers were added, so the first to leave must not stop the stream.
  voice.watchScreen(SCREEN, false)
  expect(take()).toEqual([])
  voice.watchScreen(SCREEN, false)
  expect(take()).toEqual(muted(true))
})

test('the user does not receive their own shared screen', async () => {
  await voice.startScreen({ uid: SCREEN } as ScreenPublishArgs)
  take()
  events.onJoined(SCREEN)
  expect(take()).toEqual(muted(true))
})

test('a screen selected after leaving the room is not shared', async () => {
  const sharing = voice.startScreen({ uid: SCREEN } as ScreenPublishArgs)
  voice.destroy()
  take()
  // The array is evaluated left to right, so the log is read after sharing has settled. The SDK
  // reported success, yet the result is false and the screen is stopped.
  expect([await sharing, take()]).toEqual([false, ['stopScreen']])
})

test('media player settings are limited to what the SDK accepts', () => {
  const player = voice.createPlayer(false)
  take()
  player?.setSpeed(20)
  player?.setVolume(130)
  player?.seek(-5)
  player?.seek(7.9)
  // Speed 20 rises to 30, volume 130 drops to 100, and a seek is raised to 0 or cut to a whole
  // number.
  expect(take()).toEqual(['setSpeed 30', 'setVolume 100', 'seek 0', 'seek 7'])
})
