/*
 * Maps each segment key to its label and to the component that fills it. Because the record is
 * typed by Segment, a new key doesn't compile until it has an entry here.
 */
import type { ComponentType } from 'react'
import type { Word } from '../../i18n/i18n'
import { LiveTab } from '../../live/hall/LiveTab'
import { ChatSegment } from './ChatSegment'
import { FeedSegment } from './FeedSegment'
import type { Segment } from './useSegment'

type Shown = { label: Word; Body: ComponentType<{ onMoreLive: () => void }> }

/** The parts of the Social tab. */
export const SEGMENTS: Record<Segment, Shown> = {
  msg: { label: ['消息', '聊天列表'], Body: ChatSegment },
  feed: { label: ['动态'], Body: FeedSegment },
  live: { label: ['直播'], Body: LiveTab },
}
