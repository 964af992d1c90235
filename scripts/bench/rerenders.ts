import type { Phone } from '../../journeys/harness'
import { wait } from '../../src/platform/durations'
import { rendersByScreen } from './renderCounts'
import { median } from './timing'

const TURNS = 5
/** Whatever a small change sets off comes within it. */
const SETTLED_MS = 1000
const WATCHED_SECONDS = 10

/** How many components are drawn for the small changes of every day, all screens together. */
export async function countRerenders(
  phone: Phone,
  friend: string,
  sendMessage: () => Promise<void>,
) {
  const drawnBy = async (change: () => Promise<unknown>, ms = SETTLED_MS) => {
    await phone.page.evaluate(rendersByScreen)
    await change()
    await wait(ms)
    const drawn = Object.values(await phone.page.evaluate(rendersByScreen))
    return drawn.reduce((sum, count) => sum + count, 0)
  }
  const usually = async (change: (turn: number) => Promise<unknown>) => {
    const counts: number[] = []
    for (let turn = 0; turn < TURNS; turn += 1) counts.push(await drawnBy(() => change(turn)))
    return median(counts)
  }

  await phone.get('tab-market').click()
  await phone.tap(friend)
  await phone.sees('Are you there?')
  await wait(3000)
  const message = await usually(sendMessage)

  await phone.open()
  await phone.get('home-send').click()
  await phone.get('send-amount').click()
  await wait(3000)
  const digit = await usually(() => phone.page.keyboard.press('1'))

  await phone.open()
  const tabs = ['assets', 'trade', 'home'] as const
  for (const tab of tabs) {
    await phone.get(`tab-${tab}`).click()
    await wait(3000) // the first visit draws everything
  }
  const changes: number[] = []
  for (const tab of tabs) changes.push(await drawnBy(() => phone.get(`tab-${tab}`).click()))

  await phone.get('tab-trade').click()
  await phone.get('trade-perp').click()
  await phone.get('perp-book').waitFor()
  await wait(3000)
  const perpetuals = (await drawnBy(async () => {}, WATCHED_SECONDS * 1000)) / WATCHED_SECONDS
  return { message, digit, tab: median(changes), perpetuals }
}
