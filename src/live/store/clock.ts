import { Live } from '../../api/live'

/** Clock synchronisation: one measurement of the service's clock, which the media players of all devices use. */
type ClockSample = { offset: number; rtt: number }

const MAX_SAMPLES = 8
const MAX_ROUND_TRIP_MS = 10_000

let samples: ClockSample[] = []
/** The difference between the service's clock and this device's. */
let offset = 0

export const clockNow = () => Date.now() + offset
export const clockReady = () => samples.length > 0

export function clockReset(): void {
  samples = []
  offset = 0
}

/** Adds a measurement: sent at `t`, answered by the service at `serverTs`, with the round trip `rtt`. */
export function clockSample(t: number, serverTs: number, rtt: number): void {
  if (!(rtt >= 0 && rtt <= MAX_ROUND_TRIP_MS)) return
  // Assumes that both directions take equally long.
  samples = [...samples, { offset: serverTs - (t + rtt / 2), rtt }].slice(-MAX_SAMPLES)
  offset = samples.reduce((best, sample) => (sample.rtt < best.rtt ? sample : best)).offset
}

/** Sets a rough value until the first measurement. */
export function clockSeed(serverNow: number | undefined, local = Date.now()): void {
  if (!clockReady() && serverNow) offset = serverNow - local
}

export async function clockCalibrateRest(): Promise<void> {
  for (let attempt = 0; attempt < 3; attempt++) {
    const sentAt = Date.now()
    try {
      const { now } = await Live.time()
      if (now) clockSample(sentAt, now, Date.now() - sentAt)
    } catch {
      // The other measurements are enough.
    }
  }
}
