/*
 * Checks grouping and search against the built-in DAPPS, so the expected names depend on that
 * list.
 */
import { expect, test } from 'vitest'
import { translate } from '../../i18n/i18n'
import { DAPPS } from '../builtIn'
import { DAPP_CATEGORIES } from '../catalogue'
import { matches, sections } from './sections'

const names = (entries: readonly { name: string }[]) => entries.map(({ name }) => name).join(' ')

test('sections follow the configured order, with other categories at the end', () => {
  const [first] = DAPPS
  if (!first) throw new Error('The catalogue is empty')
  // Put in front of the real entries below, to show that the position in the catalogue doesn't
  // decide the order of sections.
  const others = [
    { ...first, category: 'Games' },
    { ...first, category: '' },
    { ...first, category: '全部' },
  ]
  const found = sections([...others, ...DAPPS], DAPP_CATEGORIES)
  expect(found.map(({ category }) => category)).toEqual(
    ['DEX', '预测市场', '永续合约', 'DeFi', 'RWA', 'NFT', 'AI', 'Games'], // no empty sections
  )
  expect(names(found[0]?.entries ?? [])).toBe('Uniswap PancakeSwap Jupiter')
})

// The space after 'DEX' is trimmed. dYdX is found although it isn't in the DEX section, because
// the search also covers other texts.
test.each([
  ['DEX ', 'dYdX Uniswap PancakeSwap Jupiter'],
  ['质押', 'Lido'],
  ['lending', 'Aave'], // in the English slogan
  ['nothing like it', ''],
])('searching for %j finds %j', (typed, found) => {
  expect(names(matches(DAPPS, typed, (text) => translate('en', text)))).toBe(found)
})
