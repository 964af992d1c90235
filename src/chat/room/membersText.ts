import { fmtT } from '../../i18n/i18n'

const ONE = '1人'

/** Returns the number of members as text. Some languages need a separate singular. */
export function membersText(t: (text: string) => string, count = 0): string {
  const one = t(ONE)
  return count === 1 && one !== ONE ? one : fmtT(t('{n} 名成员'), { n: count })
}
