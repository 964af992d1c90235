import { Live } from '../../api/live'

/**
 * The live service's clock, as well as this device can tell: everybody has to hear a room's media at
 * the same place, and the service says when it was where.
 */
type ClockSample = { offset: number; rtt: number }

const SAMPLES = 8
const MAX_MS = 10_000

let samples: ClockSample[] = []
/** What to add to the device's own clock. */
let offset = 0

export const clockNow = () => Date.now() + offset
export const clockReady = () => samples.length > 0

export function clockReset(): void {
  samples = []
  offset = 0
}

/** `serverTs` was stamped on the answer to what left at `t` and took `rtt` both ways. */
export function clockSample(t: number, serverTs: number, rtt: number): void {
  if (!(rtt >= 0 && rtt <= MAX_MS)) return
  // The way there is taken to be as long as the way back.
  samples = [...samples, { offset: serverTs - (t + rtt / 2), rtt }].slice(-SAMPLES)
  offset = samples.reduce((best, sample) => (sample.rtt < best.rtt ? sample : best)).offset
}

/** A rough start, until something was measured. */
export function clockSeed(serverNow: number | undefined, local = Date.now()): void {
  if (!clockReady() && serverNow) offset = serverNow - local
}

export async function clockCalibrateRest(): Promise<void> {
  for (let turn = 0; turn < 3; turn++) {
    const sentAt = Date.now()
    try {
      const { now } = await Live.time()
      if (now) clockSample(sentAt, now, Date.now() - sentAt)
    } catch {
      // One measurement less.
    }
  }
}
