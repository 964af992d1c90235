/*
 * Runs tables of typed addresses and pasted texts through both helpers, with edge cases of spaces,
 * dots and digit counts.
 */
import { expect, test } from 'vitest'
import { isEmail, sixDigits } from './emailCode'

test.each([
  ['ann@mail.example', true],
  ['  ann@mail.example ', true],
  ['ann@example', false],
  ['ann@mail.x', false],
  ['ann@mail.co', true],
  ['ann@@mail.example', false],
  ['ann @mail.example', false],
  ['ann@mail..example', false],
])('%j is an address: %s', (typed, valid) => {
  expect(isEmail(typed)).toBe(valid)
})

// Twelve digits are tried before six, so seven digits give just the first six.
test.each([
  ['Your code is 482913.', '482913'],
  ['1234567', '123456'],
  ['Your code is 482913004567.', '482913004567'],
  ['12 34 56', undefined],
])('pasting %j gives %s', (text, code) => {
  expect(sixDigits(text)).toBe(code)
})
