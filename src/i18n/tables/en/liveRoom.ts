/*
 * Gives the English for what a person is told while in a live room: refused starts, an expired
 * session, why a screen share ended, background listening and voice errors. Each cause of a
 * stopped share has its own sentence, so the reader learns whether a host, the time limit, the
 * network or leaving the mic ended it.
 */
import type { TranslationTable } from '../../i18n'

/**
 * The event prefix ends in a space in both key and value. Trimming the key would break the match,
 * and trimming the value would run the prefix into the text after it.
 */
export const liveRoom: TranslationTable = {
  '你已有一个正在直播的房间,请先结束后再开播':
    'You already have a live room. End it before you start another.',
  '房间资料包含不被允许的内容,请修改后再试':
    'The room details contain something that is not allowed. Change them and try again.',
  '登录已过期,请重新登录': 'Your session has expired. Please sign in again.',
  屏幕分享已被管理员停止: 'A host stopped your screen share',
  '屏幕分享已达最长时长,已自动结束': 'Your screen share reached its time limit and ended',
  '网络断开太久,屏幕分享已结束': 'You were offline for too long. Your screen share ended.',
  '你已不在麦上,屏幕分享已结束': 'You left the mic, so your screen share ended',
  屏幕分享已暂停开放: 'Screen sharing is paused for now',
  '没有获得录屏授权,已取消分享': 'Screen sharing was canceled: permission was not given',
  '屏幕采集失败,分享已结束': 'Your screen could not be captured, so sharing ended',
  你正在直播间中: 'You are in a live room',
  '你在麦上,切到后台也能继续说话': 'You are on the mic and can keep talking in the background',
  切到后台也会继续收听: 'You will keep listening in the background',
  直播间连接: 'Live room connection',
  '[agora事件 {tag}] ': '[agora event {tag}] ',
  语音房出错了: 'The voice room ran into an error',
  '把下面红字截图发给开发即可定位修复(不会闪退)':
    'Send a screenshot of the red text to the developers so they can fix it. The app will not close.',
}
