/*
 * Mounts the sheets of a live room and turns their callbacks into updates of that room. One
 * `sheet` value in `tools` decides which is visible, so opening one replaces another. Settings go
 * through `change`, which sends them to the server and then refreshes the room detail in the live
 * store; the new `room` comes back through `useLive` and redraws the sheets. Forwarding takes its
 * own path through `forwardCard`.
 */
import { Live, type LiveRoomChange, type LiveRoomInfo } from '../../api/live'
import { TokenPickSheet } from '../../chat/compose/TokenPickSheet'
import type { PickedToken } from '../../chat/compose/useTokenPick'
import { addTicker } from '../../chat/store/groupRecords'
import { useT } from '../../i18n/i18n'
import { RedpacketComposeSheet } from '../../redpacket/packets/RedpacketComposeSheet'
import { RedpacketOpenSheet } from '../../redpacket/packets/RedpacketOpenSheet'
import { askToConfirm, showMessage } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'
import { RedpacketOpen } from '../packets/RedpacketOpen'
import { BannedSheet } from '../room/MemberSheets'
import { useMyId } from '../room/useMe'
import { DappManageSheet } from '../shelf/DappManageSheet'
import { ForwardGroupsSheet } from '../shelf/ForwardGroupsSheet'
import { GroupLinkSheet } from '../shelf/GroupLinkSheet'
import { useMyGroups } from '../shelf/useMyGroups'
import { clockNow } from '../store/clock'
import { useLive } from '../useLive'
import { forwardCard } from './forwardCard'
import { pickCover } from './pickCover'
import { RoomSettingsSheet } from './RoomSettingsSheet'
import type { RoomTools } from './useRoomTools'

/** The sheets that `RoomTools` can open. */
export function RoomSheets({ tools }: { tools: RoomTools }) {
  const room = useLive((live) => live.room)
  // Nothing is mounted without a room, so the callbacks in `Sheets` can rely on a non-null one.
  return room && <Sheets tools={tools} room={room} />
}

function Sheets({ tools, room }: { tools: RoomTools; room: LiveRoomInfo }) {
  const t = useT()
  const myId = useMyId()
  const { groups, friends, managed } = useMyGroups()
  const { sheet, open, close, linkedGroup } = tools
  const { groupId } = room
  // Clearing the tokens saves null, so a missing list counts as empty.
  const tickers = room.tickers ?? []
  // The names come from the `RoomSheet` union, so a misspelt one fails to compile.
  const isOpen = (name: NonNullable<typeof sheet>['name']) => sheet?.name === name

  /** Saves one setting, and returns whether that worked. Shows an alert if not. */
  async function change(setting: LiveRoomChange): Promise<boolean> {
    try {
      await Live.update(room.code, setting)
    } catch (error) {
      void showMessage(t('保存失败'), humanError(error))
      return false
    }
    // Outside the `try`, because the setting is already saved by now: an error here must not show
    // the alert for a failed save.
    await useLive.getState().refreshDetail()
    // `DappManageSheet` clears the typed link only on true.
    return true
  }

  async function changeCover() {
    // Closes the settings first, so that the picker and a later alert don't compete with an open
    // sheet.
    close()
    try {
      const coverUrl = await pickCover()
      // Null means that no photo was picked, and the cover stays as it is. A refused save is
      // reported by `change` itself, not by the `catch` below.
      if (coverUrl) await change({ coverUrl })
    } catch {
      void showMessage(t('上传失败'), t('请重试'))
    }
  }

  function pin({ chain, contract, symbol, name, logo }: PickedToken) {
    const next = addTicker(tickers, { chain, contract, symbol, name, logo })
    // Compares by identity: getting the same array back counts as no change, and nothing is sent.
    if (next !== tickers) void change({ tickers: next })
  }

  async function askClear() {
    const options = { style: 'destructive' } as const
    const isSure = await askToConfirm(
      t('清空挂币'),
      t('移除本房所有挂的行情代币?'),
      t('清空'),
      options,
    )
    if (isSure) void change({ tickers: null })
  }

  const card = sheet?.name === 'forward' ? sheet.card : null
  const toFriends = sheet?.name === 'forward' && !!sheet.toFriends
  // A group is not offered its own card. With `groupId` 7 and groups 5, 7 and 9, the group card
  // can go to 5 and 9, the live card to all three.
  const chats = toFriends
    ? friends
    : groups.filter(({ convId }) => card !== 'group' || convId !== groupId)
  // The group card needs a linked group; without one, the live card is sent.
  const send = (convIds: number[]) =>
    card === 'group' && groupId
      ? forwardCard({ type: 'group', target: { convId: groupId } }, convIds)
      : forwardCard({ type: 'live', target: { code: room.code } }, convIds)

  // An emptied announcement is sent as null. A duration becomes an end time in whole seconds: at a
  // clock of 1,700,000,000,500 ms, 30 minutes give 1,700,000,000 + 1,800 = 1,700,001,800. Null or
  // 0 minutes skip the sum and are sent unchanged.
  return (
    <>
      <RoomSettingsSheet
        visible={isOpen('settings')}
        room={room}
        linkedGroupTitle={
          linkedGroup?.title || managed.find(({ convId }) => convId === groupId)?.title
        }
        onClose={close}
        onChangeBg={changeCover}
        onSetAnnouncement={(text) => void change({ announcement: text || null })}
        onSetMicMode={(micMode) => void change({ micMode })}
        onSetJoinMode={(joinMode) => void change({ joinMode })}
        onSetDuration={(minutes) =>
          void change({ endsAt: minutes && Math.floor(clockNow() / 1000) + minutes * 60 })
        }
        onPickTicker={() => open({ name: 'tokens' })}
        onClearTickers={askClear}
        onOpenGroupLink={() => open({ name: 'group' })}
        onOpenDapps={() => open({ name: 'dapps' })}
        onOpenBanned={() => {
          // Not awaited, so the sheet opens at once while the list is loading.
          void useLive.getState().loadBanned()
          open({ name: 'banned' })
        }}
      />
      <TokenPickSheet
        visible={isOpen('tokens')}
        title="挂币行情"
        action="添加代币"
        onClose={close}
        onPick={pin}
      />
      <BannedSheet visible={isOpen('banned')} onClose={close} />
      <GroupLinkSheet
        visible={isOpen('group')}
        groups={managed}
        currentId={groupId}
        onClose={close}
        onPick={(convId) => {
          // Closes without waiting for the save, so a failure shows its alert after the sheet was
          // dismissed.
          close()
          void change({ groupId: convId })
        }}
      />
      <DappManageSheet
        visible={isOpen('dapps')}
        dapps={room.dapps ?? []}
        onClose={close}
        onSave={(dapps) => change({ dapps: dapps.length ? dapps : null })}
      />
      <ForwardGroupsSheet
        visible={isOpen('forward')}
        title={t(card === 'group' ? '转发社群到' : '转发直播到')}
        chats={chats}
        emptyText={toFriends ? '还没有和好友聊过天' : '你还没有加入其他群'}
        onClose={close}
        onSend={send}
      />
      <RedpacketComposeSheet
        visible={isOpen('newPacket')}
        onClose={close}
        ctx={{ scene: 'live', sceneId: room.id, selfUserId: myId }}
      />
      <RedpacketOpenSheet
        visible={isOpen('packet')}
        payload={sheet?.name === 'packet' ? sheet.packet : null}
        onClose={close}
      />
      <RedpacketOpen
        packetId={sheet?.name === 'livePacket' ? sheet.packet.packetId : null}
        myId={myId}
        onClose={close}
      />
    </>
  )
}
