/*
 * English labels and notices for live rooms, covering mic seats, host roles, links and time
 * pickers.
 */
import type { TranslationTable } from '../../i18n'

/**
 * Keep {name} spelled alike in key and value. Hours change form: 20点 is written as 8 PM (20 - 12).
 */
export const live: TranslationTable = {
  直播: 'Live',
  开播: 'Go live',
  直播间: 'Live rooms',
  上麦: 'Join mic',
  下麦: 'Leave mic',
  联合主持: 'Co-host',
  房主: 'Host',
  '已举手,等房主同意': 'Your hand is up. Wait for the host',
  举手: 'Raise hand',
  挂社群: 'Link community',
  '挂 DApp': 'Add DApp',
  取消挂: 'Unlink',
  未挂: 'None',
  '时间选择:小时': 'Hour',
  '时间选择:分钟': 'Minute',
  今晚20点: 'Tonight 8 PM',
  '{name} 已上麦': '{name} is now on the mic',
  '房主已转让给 {name}': 'Host transferred to {name}',
}
