const TEXTS: Record<string, string> = {
  'live.screen.err.disabled': '屏幕分享暂未开放',
  'live.screen.err.noPerm': '只有房主、主持人或上麦嘉宾可以分享屏幕',
  'live.screen.err.busy': '已有人在分享屏幕',
  'live.screen.err.tooFast': '操作太频繁,请稍后再试',
  'live.screen.err.capture': '无法开始录屏,请稍后重试',
  'live.screen.err.generic': '分享屏幕失败,请稍后重试',
}

/** A notice is a key of the service or a whole sentence. */
export const screenNoticeText = (notice: string): string =>
  TEXTS[notice] ?? (notice.startsWith('live.screen.err.') ? '分享屏幕失败,请稍后重试' : notice)
