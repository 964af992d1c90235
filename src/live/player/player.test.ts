/*
 * Tests how the player follows the room, by reading the commands it sends to a fake media player.
 * A test applies a snapshot, lets the fake report 'ready' or 'failed', advances the fake clock and
 * compares the log. Snapshots are anchored at `START`, where the clock also begins, so at rate 1
 * the room's position is the time passed since then. Starting and stopping around each test keeps
 * them apart.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Live, type PlayerSnapshot } from '../../api/live'
import type { RtcPlayerState } from '../../platform/rtc.types'
import {
  applySnapshot,
  getSnapshot,
  playerStart,
  playerStop,
  playerUpdateCtx,
  setLocalMute,
} from './player'
import { usePlayerUi } from './usePlayerUi'

/** A fake media player on the fake clock. */
class Player {
  log: string[] = []
  at = 0
  length = 600_000
  /**
   * Does nothing until `onState` replaces it with the listener; a test then calls it to play the
   * part of the real player's events.
   */
  tell = (_state: RtcPlayerState) => {}
  stall = (_buffering: boolean) => {}
  constructor(readonly id: number) {}
  note = (line: string) => void this.log.push(line)
  open = (url: string) => this.note(`open ${url}`)
  play = () => this.note('play')
  pause = () => this.note('pause')
  stop = () => this.note('stop')
  destroy = () => this.note('destroy')
  seek = (ms: number) => this.note(`seek ${ms}`)
  setSpeed = (percent: number) => this.note(`speed ${percent}`)
  setLoop = () => {}
  setVolume = (volume: number) => this.note(`volume ${volume}`)
  position = () => this.at
  duration = () => this.length
  onState = (listener: (state: RtcPlayerState) => void) => {
    this.tell = listener
  }
  onBuffering = (listener: (buffering: boolean) => void) => {
    this.stall = listener
  }
  /**
   * Returns the log and empties it, so each check sees only the commands since the last one.
   */
  take = () => this.log.splice(0)
}

const players: Player[] = []
const last = () => players.at(-1) as Player

// The factory is hoisted above `players`, which works because the list is only touched when a
// player is created.
vi.mock('../voice/voiceEngine', () => ({
  getLiveVoice: () => ({
    createPlayer() {
      players.push(new Player(players.length + 1))
      return last()
    },
  }),
}))

const START = 1_000_000
const snapshot = (fields: Partial<PlayerSnapshot> = {}, mediaId = 1): PlayerSnapshot => ({
  slot: 'main',
  version: 1,
  controllerId: 7,
  state: 'playing',
  anchorPos: 0,
  anchorAt: START,
  rate: 1,
  media: { id: mediaId, kind: 'audio', status: 'ready', url: `a${mediaId}`, durationMs: 600_000 },
  ...fields,
})

beforeEach(() => {
  // The fake clock has to be in place before `playerStart`, so that the ticks run on it.
  vi.useFakeTimers({ now: START })
  players.length = 0
  playerStart({ code: 'A', myId: 7, onMic: false })
})
afterEach(() => {
  playerStop()
  vi.useRealTimers()
})

/** Advances by one tick, with the player this far behind or ahead of the room. */
function tickWithDrift(driftMs: number) {
  // The room's position after the coming tick, less the drift: on the first tick a drift of 150
  // puts the player at 850 while the room is at 1000. A positive drift means that the player is
  // behind.
  last().at = Date.now() + 1000 - START - driftMs
  vi.advanceTimersByTime(1000)
  return last().take()
}

test('small differences change the speed, large ones seek, and seeks that do not help become rare', () => {
  applySnapshot(snapshot())
  last().tell('ready')
  expect(last().take()).toEqual(['open a1', 'volume 100', 'seek 0', 'speed 100', 'play'])

  expect(tickWithDrift(150)).toEqual([])
  expect(tickWithDrift(900)).toEqual(['speed 105'])
  // The speed is already 105, so it is not sent again.
  expect(tickWithDrift(900)).toEqual([])
  expect(tickWithDrift(-900)).toEqual(['speed 95'])
  expect(tickWithDrift(-150)).toEqual(['speed 100'])

  // This is the sixth tick, so the room is at 6000.
  expect(tickWithDrift(2500)).toEqual(['seek 6000'])
  tickWithDrift(2500)
  expect(usePlayerUi.getState().main.slow).toBe(false)
  tickWithDrift(2500)
  expect(usePlayerUi.getState().main.slow).toBe(true)
  const seeks = Array.from({ length: 10 }, () => tickWithDrift(2500)).flat()
  // Ten more ticks with the same drift bring only two seeks, since the earlier ones did not help.
  expect(seeks).toHaveLength(2)
  tickWithDrift(0)
  expect(usePlayerUi.getState().main.slow).toBe(false)
})

test('a finished item is not restarted, even if only the player knows its length', () => {
  const media = { id: 1, kind: 'audio', status: 'ready', url: 'a1' } as const
  vi.spyOn(Live, 'mediaPatch').mockResolvedValue({})
  // The room started this 20 seconds ago and the snapshot has no length, so the end is only known
  // once the player reports 15000.
  applySnapshot(snapshot({ media, anchorAt: START - 20_000 }))
  last().length = 15_000
  last().tell('ready')
  expect(last().take().slice(-2)).toEqual(['seek 15000', 'pause'])
  expect(tickWithDrift(9000)).toEqual([])
  // The member who started it reports the length once.
  last().tell('ready')
  // `controllerId` and `myId` are both 7, which makes this device the one that reports. The second
  // 'ready' adds no call.
  expect(vi.mocked(Live.mediaPatch).mock.calls).toEqual([[1, { durationMs: 15_000 }]])
})

test('an older version is ignored, an equal one is applied, and another item gets a new player', () => {
  applySnapshot(snapshot({ version: 8 }))
  last().tell('ready')
  last().take()
  applySnapshot(snapshot({ version: 7, state: 'paused' }))
  expect(last().take()).toEqual([])
  // The same version with other content still takes effect.
  applySnapshot(snapshot({ version: 8, state: 'paused', anchorPos: 4000 }))
  expect(last().take()).toEqual(['seek 4000', 'pause'])

  applySnapshot(snapshot({ version: 9 }, 2))
  // The new player has only been opened, as it has not reported 'ready' yet.
  expect(players.map((player) => player.take())).toEqual([['destroy'], ['open a2']])
  // Late events of the previous player are ignored.
  players[0]?.tell('failed')
  expect(usePlayerUi.getState().main.status).toBe('loading')

  applySnapshot(snapshot({ version: 10, state: 'stopped' }, 2))
  // Stopping destroys the player but keeps the snapshot, so its version can still be read.
  expect([last().take(), getSnapshot('main')?.version]).toEqual([['destroy'], 10])
})

test('a failed item is retried after 10, 20 and 30 seconds, and then no more', () => {
  applySnapshot(snapshot())
  for (const seconds of [10, 20, 30]) {
    const tries = players.length
    last().tell('failed')
    expect(usePlayerUi.getState().main).toMatchObject({ status: 'error', playerId: null })
    vi.advanceTimersByTime(seconds * 1000 - 1)
    expect(players).toHaveLength(tries)
    // Goes one second past the delay, which leaves room for a retry that waits for the next tick.
    vi.advanceTimersByTime(1001)
    expect(players).toHaveLength(tries + 1)
  }
  last().tell('failed')
  vi.advanceTimersByTime(600_000)
  // One first try and three retries make four players. Another item then starts with a new one.
  expect(players).toHaveLength(4)
  applySnapshot(snapshot({ version: 2 }, 2))
  expect(players).toHaveLength(5)
})

test('media are quieter for speakers, and a local mute survives a change of role', () => {
  applySnapshot(snapshot())
  last().tell('ready')
  last().take()
  playerUpdateCtx({ onMic: true })
  setLocalMute('main', true)
  playerUpdateCtx({ onMic: false })
  setLocalMute('main', false)
  // Leaving the microphone while muted sends nothing; the full volume follows only when the mute
  // ends.
  expect(last().take()).toEqual(['volume 50', 'volume 0', 'volume 100'])
})
