/*
 * Supplies English for what appears inside a conversation: message states, shared cards, room
 * invitations, group notices and typing hints. Chinese source texts are the keys, and the table
 * type comes in through a type-only import, which is erased on compilation and so adds no runtime
 * dependency on the i18n module.
 */
import type { TranslationTable } from '../../i18n'

/**
 * The type is read-only, so entries can't be reassigned through this name after the literal is
 * built. Counts avoid a noun, so one form fits any number: n = 1 gives "1 new" and n = 3 gives "3
 * new". The two typing hints are separate keys because one speaks of someone unnamed and the other
 * of the person opposite.
 */
export const chatRoom: TranslationTable = {
  用户: 'User',
  已读: 'Read',
  查看: 'View',
  进入直播间: 'Enter room',
  直播已结束: 'This live has ended',
  '{n} 人在听': '{n} listening',
  查看并加入: 'View & join',
  个人名片: 'Contact card',
  群聊邀请: 'Group invitation',
  该消息因举报已被隐藏: 'This message is hidden because it was reported',
  你撤回了一条消息: 'You recalled a message',
  对方撤回了一条消息: 'This message was recalled',
  该消息已被管理员移除: 'An admin removed this message',
  '{n} 条新消息': '{n} new',
  还没有发出: 'Not sent yet',
  连接恢复后会自动发送: 'It is sent by itself as soon as the connection is back.',
  群公告: 'Announcement',
  群聊信息: 'Group info',
  聊天设置: 'Chat settings',
  '有人正在输入…': 'Someone is typing…',
  '对方正在输入…': 'Typing…',
  发条消息打个招呼吧: 'Send a message to say hello',
  本群已禁止添加好友: 'Adding friends is off in this group',
  '群主开启了禁止群内互加好友,无法查看成员主页':
    'The owner does not let members add each other, so their profiles cannot be opened here',
  '阅后即焚已开启 · 离开会话后对方看过的消息将销毁':
    'Disappearing messages are on. What you both have seen is deleted when you leave the chat',
}
