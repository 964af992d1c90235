import { fmtT } from '../../i18n/i18n'

const ONE = '1人'

/** How many people a group has. Languages whose nouns have a plural know a text for one alone. */
export function membersText(t: (text: string) => string, count = 0): string {
  const one = t(ONE)
  return count === 1 && one !== ONE ? one : fmtT(t('{n} 名成员'), { n: count })
}
