import { fmtT } from '../../i18n/i18n'
import type { Lookup } from './names'

/** The service sends whole sentences with a name. Without the name they are source texts. */
const AFTER_A_NAME = [
  '{name} 已上麦',
  '{name} 上麦了',
  '{name} 成为联合主持',
  '{name} 已离线,已自动下麦',
]
const NEW_HOST = '房主已转让给 {name}'

/** Translates a system message of the room chat. */
export function sysText(content: string | null | undefined, t: Lookup): string {
  const text = (content ?? '').trim()
  const template = [...AFTER_A_NAME, NEW_HOST].find((candidate) => {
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
