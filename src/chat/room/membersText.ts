import { fmtT } from '../../i18n/i18n'

const SINGULAR = '1人'

/** Returns the number of members as text. Some languages need a separate singular. */
export function membersText(t: (text: string) => string, count = 0): string {
  const singular = t(SINGULAR)
  return count === 1 && singular !== SINGULAR ? singular : fmtT(t('{n} 名成员'), { n: count })
}
