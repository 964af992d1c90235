/*
 * Checks that `sysText` finds the name inside a sentence from the service and translates the
 * sentence around it.
 */
import { expect, test } from 'vitest'
import { sysText } from './sysText'

const english: Record<string, string> = {
  '{name} 已上麦': '{name} is now on the mic',
  '{name} 已离线,已自动下麦': '{name} went offline',
  '房主已转让给 {name}': 'Host transferred to {name}',
  '用户{id}': 'User {id}',
}
/**
 * A text without a translation comes back unchanged, which is why `Ann 上麦了` stays as it is
 * although its pattern matches.
 */
const t = (text: string) => english[text] ?? text

test.each([
  ['用户1234567 已上麦', 'User 1234567 is now on the mic'],
  ['Ann 已离线,已自动下麦', 'Ann went offline'],
  ['Ann 上麦了', 'Ann 上麦了'],
  [' 房主已转让给 用户42 ', 'Host transferred to User 42'],
  ['用户名 已上麦', '用户名 is now on the mic'],
  // Without a name the pattern does not match.
  ['Ann已上麦', 'Ann已上麦'],
  ['已上麦', '已上麦'],
  [null, ''],
])('the system message %j is shown as %j', (content, shown) => {
  expect(sysText(content, t)).toBe(shown)
})
