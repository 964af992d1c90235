/*
 * Builds the room's share menu: two rows open the forwarding sheet through `tools`, and the third
 * shares a text with the room's link.
 */
import { shareText } from '../../platform/links'
import { webHost } from '../../platform/settings'
import type { Menu } from '../room/ActionMenu'
import type { Lookup } from '../ui/names'
import { useLive } from '../useLive'
import type { RoomTools } from './useRoomTools'

/** The menu for sharing the current room. */
export const shareMenu = (tools: RoomTools, t: Lookup): Menu => ({
  title: t('分享直播'),
  rows: [
    {
      label: '转发给好友',
      // `toFriends` makes `RoomSheets` offer friends instead of groups.
      run: () => tools.open({ name: 'forward', card: 'live', toFriends: true }),
    },
    { label: '转发到我的群', run: () => tools.open({ name: 'forward', card: 'live' }) },
    { label: '分享链接', run: () => void shareLink(t).catch(() => {}) }, // the user can try again
  ],
})

async function shareLink(t: Lookup) {
  // Read when the row is tapped, as the room may have gone since the menu was built.
  const { room } = useLive.getState()
  if (!room) return
  const invitation = t('我正在 Zelvian 直播间,快来一起聊')
  await shareText([room.title || t('直播'), invitation, `${webHost}/live/${room.code}`].join('\n'))
}
