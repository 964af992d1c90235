/*
 * Puts a running phone through four situations and returns how many component renders each one
 * costs. A sample clears the page's counters, makes the change, waits, and adds up the counts of
 * the screens. The situations share one page and run in sequence, so each starts by navigating to
 * its own screen. The page must already have the counting hook of renderCounts installed.
 */
import type { Phone } from '../../journeys/harness'
import { wait } from '../../src/platform/durations'
import { rendersByScreen } from './renderCounts'
import { median } from './timing'

const RUNS = 5
/** All effects of a small change happen within this time. */
const SETTLED_MS = 1000
const WATCHED_SECONDS = 10

/** Counts the rendered components of all screens for frequent small changes. */
export async function countRerenders(
  phone: Phone,
  friend: string,
  sendMessage: () => Promise<void>,
) {
  const countRenders = async (change: () => Promise<unknown>, ms = SETTLED_MS) => {
    // Reading also resets the counters, so this drops renders from before the change.
    await phone.page.evaluate(rendersByScreen)
    await change()
    await wait(ms)
    const renders = Object.values(await phone.page.evaluate(rendersByScreen))
    return renders.reduce((sum, count) => sum + count, 0)
  }
  const medianOf = async (change: (run: number) => Promise<unknown>) => {
    const counts: number[] = []
    // Samples run one after another because they share the page's counters.
    for (let run = 0; run < RUNS; run += 1) counts.push(await countRenders(() => change(run)))
    return median(counts)
  }

  await phone.get('tab-market').click()
  await phone.tap(friend)
  await phone.sees('Are you there?')
  await wait(3000)
  const message = await medianOf(sendMessage)

  await phone.open()
  await phone.get('home-send').click()
  await phone.get('send-amount').click()
  await wait(3000)
  const digit = await medianOf(() => phone.page.keyboard.press('1'))

  await phone.open()
  const tabs = ['assets', 'trade', 'home'] as const
  for (const tab of tabs) {
    await phone.get(`tab-${tab}`).click()
    await wait(3000) // the first visit renders everything
  }
  const changes: number[] = []
  // The loop above ended on home, so each click really switches: home to assets, to trade, to
  // home.
  for (const tab of tabs) changes.push(await countRenders(() => phone.get(`tab-${tab}`).click()))

  await phone.get('tab-trade').click()
  await phone.get('trade-perp').click()
  await phone.get('perp-book').waitFor()
  await wait(3000)
  // Nothing is changed here, so the count shows what the open screen renders by itself; 250
  // renders in 10 seconds give 25.
  const perpetuals = (await countRenders(async () => {}, WATCHED_SECONDS * 1000)) / WATCHED_SECONDS
  return { message, digit, tab: median(changes), perpetuals }
}
