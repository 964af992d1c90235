import { fmtT } from '../../i18n/i18n'
import type { Lookup } from './names'

/** The service sends complete sentences with the name of a member. The patterns are source texts. */
const NAME_FIRST = [
  '{name} 已上麦',
  '{name} 上麦了',
  '{name} 成为联合主持',
  '{name} 已离线,已自动下麦',
]
const NEW_HOST = '房主已转让给 {name}'

/** Translates a system message of the room chat. */
export function sysText(content: string | null | undefined, t: Lookup): string {
  const text = (content ?? '').trim()
  const template = [...NAME_FIRST, NEW_HOST].find((candidate) => {
    const [before = '', after = ''] = candidate.split('{name}')
    return text.startsWith(before) && text.endsWith(after)
  })
  if (!template) return t(text)
  const [before = '', after = ''] = template.split('{name}')
  const name = text.slice(before.length, text.length - after.length)
  return fmtT(t(template), { name: sysName(name, t) })
}

function sysName(name: string, t: Lookup): string {
  const id = /^用户(\d+)$/.exec(name.trim())?.[1]
  return id ? fmtT(t('用户{id}'), { id }) : name
}
