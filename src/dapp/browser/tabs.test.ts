import { expect, test } from 'vitest'
import { activate, closeTab, load, moved, openTab, restart, type Tabs } from './tabs'

const tab = (id: string) => ({ id, url: `https://${id}.test/`, label: `${id}.test` })
const opened = (...ids: string[]) =>
  ids.map(tab).reduce(openTab, { tabs: [], activeId: '', live: [] } as Tabs)
const liveIds = ({ live }: Tabs) => live.map(({ tabId }) => tabId)

test('a fourth page takes the place of the one shown longest ago, which loads again later', () => {
  let state = opened('a', 'b', 'c')
  state = moved(state, 'b', 'https://b.test/deep', true)
  state = openTab(activate(state, 'a'), tab('d'))
  expect(liveIds(state)).toEqual(['c', 'a', 'd'])

  state = activate(state, 'b')
  expect(liveIds(state)).toEqual(['a', 'd', 'b'])
  expect(state.live.at(-1)).toMatchObject({ source: 'https://b.test/deep', canGoBack: false })
})

test('showing a live page leaves it as it is; the same address typed again loads it anew', () => {
  const state = moved(opened('a', 'b'), 'a', 'https://a.test/deep', true)
  const shown = activate(state, 'a')
  expect(shown.live.at(-1)).toEqual(state.live[0])
  const again = load(shown, 'https://a.test/')
  expect(again.live.at(-1)).toMatchObject({ source: 'https://a.test/', generation: 1 })
  expect(again.tabs[0]?.url).toBe('https://a.test/')
})

test('closing the page that shows turns to the last one, closing another changes nothing', () => {
  expect(closeTab(opened('a', 'b', 'c'), 'a').activeId).toBe('c')
  const state = closeTab(activate(opened('a', 'b', 'c'), 'a'), 'a')
  expect([state.activeId, liveIds(state)]).toEqual(['c', ['b', 'c']])
})

test('a page that the system ended starts again where it was', () => {
  const state = restart(moved(opened('a'), 'a', 'https://a.test/deep', true), 'a')
  expect(state.live).toEqual([
    { tabId: 'a', source: 'https://a.test/deep', generation: 1, canGoBack: false },
  ])
})
