/*
 * Ties each editable text of a group to a heading, its current value and the request that stores
 * it. The same field name selects all three: textOf reads the value, and saveText picks the call
 * to send.
 */
import { type GroupDetail, Im } from '../../../api/im'
import type { TEXT_LIMITS } from '../../store/groupRecords'
import { useChat } from '../../store/useChat'

export type TextField = keyof typeof TEXT_LIMITS

/** Source texts. */
export const HEADINGS: Record<TextField, string> = {
  title: '群名称',
  intro: '群简介',
  announcement: '群公告',
  card: '我在本群的昵称',
  remark: '群聊备注',
  aiWelcome: '入群欢迎语',
  dappUrl: 'DApp 链接',
}

export function textOf(detail: GroupDetail, field: TextField): string {
  // The card and the DApp link are stored under other names in the detail. A missing value becomes
  // an empty string.
  if (field === 'card') return detail.myCard ?? ''
  if (field === 'dappUrl') return detail.sceneDapp?.url ?? ''
  return detail[field] ?? ''
}

/** Converts a typed link to a DApp, named after its host. */
export function dappEntry(text: string) {
  if (!text) return null
  // Text without a scheme gets https. If it still does not parse, the url is kept and the name
  // stays empty.
  const url = /^https?:\/\//i.test(text) ? text : `https://${text}`
  const name = URL.canParse(url) ? new URL(url).hostname.replace(/^www\./, '') : ''
  return { name, url }
}

export function saveText(convId: number, field: TextField, text: string): Promise<unknown> {
  switch (field) {
    case 'card':
      return Im.setCard(convId, text)
    case 'remark':
      // The list and the room show this name.
      return Im.setRemark(convId, text).then(() => useChat.getState().loadConversations())
    case 'aiWelcome':
      // An emptied welcome is sent as null, while the texts of the default case are sent empty.
      return Im.updateGroup(convId, { aiWelcome: text || null })
    case 'dappUrl':
      return Im.updateGroup(convId, { sceneDapp: dappEntry(text) })
    default:
      return Im.updateGroup(convId, { [field]: text })
  }
}
