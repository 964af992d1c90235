import { beforeEach, expect, test, vi } from 'vitest'
import type { Rtc, RtcEvents, ScreenPublishArgs } from '../../platform/rtc.types'
import { createVoiceEngine, SCREEN_UID_MIN, type VoiceEngine } from './voiceEngine'

const log: string[] = []
let events: RtcEvents
/** The user's answer about the microphone. */
let microphone = Promise.resolve()

/** Notes every call with its plain arguments. */
const sdk = new Proxy({} as Rtc, {
  get:
    (_, name: string) =>
    (...given: unknown[]) => {
      log.push([name, ...given.map((value) => JSON.stringify(value))].join(' '))
      if (name === 'startScreen') return Promise.resolve(true)
      return name === 'createPlayer' ? sdk : undefined
    },
})
vi.mock('../../platform/rtc', () => ({
  askMicrophone: () => microphone,
  createRtc: (_appId: string, given: RtcEvents) => {
    events = given
    return sdk
  },
}))

let voice: VoiceEngine
const take = () => log.splice(0)
const SCREEN = SCREEN_UID_MIN + 7

const access = { appId: 'app', token: 'token', uid: 7 }

function beingAsked() {
  let answer = () => {}
  microphone = new Promise((resolve) => {
    answer = resolve
  })
  return answer
}

beforeEach(async () => {
  voice = createVoiceEngine()
  await voice.join({ ...access, channel: 'room', asSpeaker: false })
  take()
})

test('what changed while the user was still asked holds, and nobody is heard unasked', async () => {
  voice.destroy()
  take()
  const answer = beingAsked()
  const joining = voice.join({ ...access, channel: 'room', asSpeaker: true })
  void voice.setSpeaker(false, 'newer')
  answer()
  await joining
  expect(take()).toEqual([
    'join {"channel":"room","uid":7,"publish":false,"token":"newer"}',
    'muteMicrophone true',
    'setSpeakerphone true',
  ])
  await voice.join({ ...access, channel: 'room', asSpeaker: true })
  expect(take()).toEqual([])
})

test('who left while the user was still asked joins nothing', async () => {
  const answer = beingAsked()
  const joining = voice.join({ ...access, channel: 'other', asSpeaker: true })
  voice.destroy()
  take()
  answer()
  await joining
  expect([take(), voice.currentChannel()]).toEqual([[], null])
})

test('names who speaks, me by my own uid', () => {
  const heard: number[][] = []
  voice.onVolume((uids) => heard.push(uids))
  const loud = (uid: number, volume: number) => ({ uid, volume })
  events.onVolume([loud(0, 40), loud(7, 40), loud(8, 5), loud(9, 6)])
  events.onVolume([])
  expect(heard).toEqual([[7, 9], []])
})

const muted = (on: boolean) => [
  `muteRemoteVideo ${SCREEN} ${on}`,
  `muteRemoteAudio ${SCREEN} ${on}`,
]

test('a shared screen is received only while somebody here watches it', () => {
  const screens: number[][] = []
  voice.onRemoteScreen((uids) => screens.push([...uids]))
  events.onJoined(8)
  events.onJoined(SCREEN)
  expect(take()).toEqual(muted(true))
  voice.watchScreen(SCREEN, true)
  expect(take()).toEqual(muted(false))
  voice.watchScreen(SCREEN, true)
  voice.watchScreen(SCREEN, false)
  expect(take()).toEqual([])
  voice.watchScreen(SCREEN, false)
  expect(take()).toEqual(muted(true))
  events.onLeft(SCREEN)
  expect(screens).toEqual([[], [SCREEN], []])
})

test('my own shared screen is not shown to me', async () => {
  const screens: number[][] = []
  voice.onRemoteScreen((uids) => screens.push([...uids]))
  await voice.startScreen({ uid: SCREEN } as ScreenPublishArgs)
  take()
  events.onJoined(SCREEN)
  expect([screens, take()]).toEqual([[[]], muted(true)])
})

test('a screen that is chosen after the room was left is not shared', async () => {
  const sharing = voice.startScreen({ uid: SCREEN } as ScreenPublishArgs)
  voice.destroy()
  take()
  expect([await sharing, take()]).toEqual([false, ['stopScreen']])
})

test('a media player gets only what the SDK takes', () => {
  const player = voice.createPlayer(false)
  take()
  player?.setSpeed(20)
  player?.setVolume(130)
  player?.seek(-5)
  player?.seek(7.9)
  expect(take()).toEqual(['setSpeed 30', 'setVolume 100', 'seek 0', 'seek 7'])
})
