/*
 * Builds the menus for a seat, a message and a report, and runs what is chosen in them. One state
 * holds the current menu, so opening the report reasons from a seat or message replaces that menu.
 * Rows call the live store through `attempt`, which shows failures; blocking, transferring and
 * kicking ask for confirmation first.
 */
import { useState } from 'react'
import type { LiveReport, LiveSeat } from '../../api/live'
import { useChat } from '../../chat/store/useChat'
import { fmtT, useT } from '../../i18n/i18n'
import { askToConfirm } from '../../ui/dialogs'
import { toast } from '../../ui/toast'
import { isManagerRole, type LiveMessage } from '../store/records'
import { LiveAvatar } from '../ui/LiveAvatar'
import { seatName } from '../ui/names'
import { useLive } from '../useLive'
import type { Menu, MenuRow } from './ActionMenu'
import { type SeatAction, seatActions } from './seatActions'
import { useAskKick } from './useAskKick'
import { useAttempt } from './useAttempt'
import { useMyId } from './useMe'

/**
 * Each text is both the row's label and the reason that is sent, untranslated, so rewording one
 * also changes what the service receives.
 */
const REASONS = ['垃圾广告', '骚扰辱骂', '色情低俗', '涉嫌诈骗', '其它']

/**
 * Reads the list at the time of the call without subscribing, so a menu that is already open keeps
 * its rows when the list changes.
 */
const isBlocked = (userId: number) => useChat.getState().blockedIds.includes(userId)

/** The menus for seats and messages. */
export function useMenus() {
  const t = useT()
  const myId = useMyId()
  const attempt = useAttempt()
  const askKick = useAskKick()
  const [menu, setMenu] = useState<Menu | null>(null)

  // Without a `target` the report carries only the reason; the seat and message menus add the ids
  // they know.
  function openReport(title: string, target: Omit<LiveReport, 'reason'> = {}) {
    const send = async (reason: string) => {
      const isAccepted = await useLive.getState().report({ ...target, reason })
      if (isAccepted) toast(t('感谢反馈,我们会尽快核实处理'))
      // The result goes on to `attempt`, which shows the failure message when it is false. Only
      // success is announced here.
      return isAccepted
    }
    setMenu({
      title,
      hint: t('请选择举报原因'),
      rows: REASONS.map((reason) => ({ label: reason, run: () => attempt(send(reason)) })),
    })
  }

  async function askBlock(userId: number) {
    const consequences = t('将不再听到该用户的发言、不再看到其公屏消息,并把其加入你的黑名单。确定?')
    if (!(await askToConfirm(t('屏蔽该用户'), consequences, t('屏蔽'), { style: 'destructive' })))
      return
    const { blockUser, loadBlocks } = useChat.getState()
    if (await blockUser(userId)) return toast(t('已屏蔽'))
    toast(t('操作失败,请重试'))
    // After a failed block the list is loaded again.
    void loadBlocks()
  }

  async function askTransfer(seat: LiveSeat) {
    const title = fmtT(t('把房主转给 {name}?'), { name: seatName(seat, myId, t) })
    if (await askToConfirm(title, t('对方同意后才会成为房主。'), t('转让房主'))) {
      void attempt(useLive.getState().transfer(seat.userId))
    }
  }

  function openSeat(seat: LiveSeat) {
    const { userId } = seat
    // The rows use the store's methods as they were when the menu opened, and so does the role
    // that decides which rows appear.
    const { room, myRole, ...live } = useLive.getState()
    if (!room || userId === myId) return
    // The Record type makes the compiler ask for a row here whenever a SeatAction is added. The
    // order of the entries has no effect, since `seatActions` sets the order of the menu.
    const rows: Record<SeatAction, MenuRow> = {
      mute: { label: '强制闭麦', run: () => attempt(live.muteSeat(userId, true)) },
      unmute: { label: '解除闭麦', run: () => attempt(live.muteSeat(userId, false)) },
      removeSeat: { label: '移出麦位', run: () => attempt(live.removeSeat(userId)) },
      chatMute: { label: '禁言公屏', run: () => attempt(live.chatMute(userId, true)) },
      chatUnmute: { label: '解除禁言', run: () => attempt(live.chatMute(userId, false)) },
      setPresenter: { label: '设为主讲人', run: () => attempt(live.setPresenter(userId, true)) },
      unsetPresenter: {
        label: '取消主讲人',
        run: () => attempt(live.setPresenter(userId, false)),
      },
      setCohost: { label: '设为联合主持', run: () => attempt(live.setCohost(userId)) },
      revokeCohost: { label: '取消联合主持', run: () => attempt(live.revokeCohost(userId)) },
      transfer: { label: '转让房主', run: () => askTransfer(seat) },
      kick: { label: '踢出房间', danger: true, run: () => askKick(seat) },
      report: {
        label: '举报该用户',
        run: () => openReport(t('举报该用户'), { targetUserId: userId }),
      },
      block: { label: '屏蔽该用户', danger: true, run: () => askBlock(userId) },
    }
    const { hostUserId } = room
    const actions = seatActions(seat, { myId, myRole, hostUserId, hasBlocked: isBlocked(userId) })
    setMenu({
      title: seatName(seat, myId, t),
      logo: <LiveAvatar userId={userId} uri={seat.avatar} size={40} />,
      rows: actions.map((action) => rows[action]),
    })
  }

  function openMessage({ id, userId }: LiveMessage) {
    // A report and hiding both need the message's id, so a message without one opens no menu.
    if (!id) return
    const { myRole, hideMessage } = useLive.getState()
    const rows: MenuRow[] = [
      {
        label: '举报',
        run: () => openReport(t('举报该消息'), { messageId: id, targetUserId: userId }),
      },
    ]
    // The sender may be missing, and blocking needs an id. It is not offered for oneself or for
    // someone already blocked.
    if (userId && userId !== myId && !isBlocked(userId)) {
      rows.push({ label: '屏蔽该用户', run: () => askBlock(userId) })
    }
    if (isManagerRole(myRole)) {
      rows.push({ label: '隐藏该消息', danger: true, run: () => attempt(hideMessage(id)) })
    }
    setMenu({ title: t('消息操作'), rows })
  }

  return { menu, openMenu: setMenu, openReport, openSeat, openMessage }
}
