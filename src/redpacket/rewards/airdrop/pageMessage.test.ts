/*
 * Runs readPageMessage over a table of raw texts, both requests that are let through and ones that
 * must give null, such as a route in the wrong letter case or broken JSON.
 */
import { expect, test } from 'vitest'
import { readPageMessage } from './pageMessage'

/**
 * JSON.stringify leaves out undefined values, so nav(undefined) and open('open') stand for
 * messages that lack the field.
 */
const nav = (route: unknown, params?: unknown) => JSON.stringify({ type: 'nav', route, params })
const open = (type: string, url?: unknown) => JSON.stringify({ type, url })
const to = { to: '0x1' }

test.each([
  ['{"type":"login"}', { kind: 'signIn' }],
  [nav('Trade', { seg: 'swap' }), { kind: 'tab', tab: 'trade', params: { seg: 'swap' } }],
  [nav('Send', to), { kind: 'screen', name: 'Send', params: to }],
  [nav('Send', 'text'), { kind: 'screen', name: 'Send' }],
  [nav('trade'), null],
  [nav('Settings'), null],
  [nav('toString'), null],
  [nav(undefined), null],
  [open('open', 'https://example.com/a'), { kind: 'browser', url: 'https://example.com/a' }],
  [open('open', 'javascript:alert(1)'), null],
  [open('open'), null],
  [open('openSystem', 'tg://resolve'), { kind: 'system', url: 'tg://resolve' }],
  [open('openSystem'), null],
  ['{"type":"other"}', null],
  ['null', null],
  ['no JSON', null],
])('the message %s is parsed as %j', (text, expected) => {
  // toEqual ignores undefined properties, so a result with params undefined matches a row without
  // params.
  expect(readPageMessage(text)).toEqual(expected)
})
