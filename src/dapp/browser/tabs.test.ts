/*
 * Runs the state functions of the tabs without React or a web view. They return a new state that
 * the next call takes, so the tests can compare the order, source and generation of the loaded
 * pages directly.
 */
import { expect, test } from 'vitest'
import { activate, closeTab, load, navigated, openTab, restart, type Tabs } from './tabs'

const tab = (id: string) => ({ id, url: `https://${id}.test/`, label: `${id}.test` })
/**
 * Opens the tabs in turn, so the last one is active and comes last in `live`.
 */
const opened = (...ids: string[]) =>
  ids.map(tab).reduce(openTab, { tabs: [], activeId: '', live: [] } as Tabs)
const liveIds = ({ live }: Tabs) => live.map(({ tabId }) => tabId)

test('opening a fourth page unloads the least recently used one, which reloads when shown', () => {
  let state = opened('a', 'b', 'c')
  // Navigating doesn't move b in `live`. Showing a gives b, c, a, and opening d then pushes b out.
  state = navigated(state, 'b', 'https://b.test/deep', true)
  state = openTab(activate(state, 'a'), tab('d'))
  expect(liveIds(state)).toEqual(['c', 'a', 'd'])

  state = activate(state, 'b')
  expect(liveIds(state)).toEqual(['a', 'd', 'b'])
  // The entry of b was dropped, so its source comes from the address stored in the tab, and the
  // new web view can't go back.
  expect(state.live.at(-1)).toMatchObject({ source: 'https://b.test/deep', canGoBack: false })
})

test('a loaded page is not reloaded when shown, only when its address is entered again', () => {
  const state = navigated(opened('a', 'b'), 'a', 'https://a.test/deep', true)
  const shown = activate(state, 'a')
  expect(shown.live.at(-1)).toEqual(state.live[0])
  const again = load(shown, 'https://a.test/')
  // The address equals the source that the web view was opened with, although the page has moved
  // on. Only the generation, 0 + 1, makes it reload.
  expect(again.live.at(-1)).toMatchObject({ source: 'https://a.test/', generation: 1 })
  expect(again.tabs[0]?.url).toBe('https://a.test/')
})

test("closing the active tab activates the last one, closing another tab doesn't", () => {
  expect(closeTab(opened('a', 'b', 'c'), 'a').activeId).toBe('c')
  const state = closeTab(activate(opened('a', 'b', 'c'), 'a'), 'a')
  // Showing a gives b, c, a. Closing it leaves b, c, and activating c keeps that order.
  expect([state.activeId, liveIds(state)]).toEqual(['c', ['b', 'c']])
})

test('a crashed page reloads its last address', () => {
  const state = restart(navigated(opened('a'), 'a', 'https://a.test/deep', true), 'a')
  expect(state.live).toEqual([
    { tabId: 'a', source: 'https://a.test/deep', generation: 1, canGoBack: false },
  ])
})
