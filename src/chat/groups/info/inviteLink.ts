/*
 * Builds the invite link of a group from its code, and copies it.
 */
import { webHost } from '../../../platform/settings'
import { copyText } from '../../../ui/copyText'

export const inviteLink = (code: string) => `${webHost}/g/${code}`

export const copyInviteLink = (code: string) => copyText(inviteLink(code), '已复制邀请链接')
