/**
 * Translates room refusals and live reminders, with the Chinese message as the key. A reminder's
 * {title} goes inside curly quotes: a title of Market becomes “Market” is live now. The four
 * reminders differ by moment and by reader, since the last one tells the host to start, so they
 * can't share one wording.
 */
export const liveService: Record<string, string> = {
  '你已被房主移出该房间,暂时无法再次进入':
    "The host removed you from this room, so you can't come back for now",
  '不能向别人索要助记词、私钥或验证码':
    'Never ask others for recovery phrases, private keys or codes',
  需要进入口令: 'Passcode required',
  '房间不存在,请检查房间号': "This room doesn't exist. Check the room ID.",
  该直播已结束: 'This live room has ended',
  你已不在房间内: "You're no longer in the room",
  你没有权限进行此操作: "You don't have permission to do this",
  麦位已满: 'All mic seats are taken',
  '操作太频繁,请稍后再试': "That's too fast. Try again in a moment.",
  '{name} 成为联合主持': '{name} is now a co-host',
  '{name} 已离线,已自动下麦': '{name} went offline and was removed from the mic',
  '你预约的直播「{title}」开播了': '“{title}” is live now',
  '你预约的直播「{title}」即将开播': '“{title}” starts soon',
  '你预约的直播「{title}」已取消': '“{title}” was cancelled',
  '你预约的直播「{title}」到时间了,现在可以开播': '“{title}”: time to start your live',
  '你无法进入这个直播间。如果你屏蔽了房主,请先解除屏蔽。':
    "You can't enter this room. If you blocked its host, unblock them first.",
}
